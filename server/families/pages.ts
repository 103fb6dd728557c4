import { privacyPolicy, userAgreement } from '../data/agreements'
import { answer, webPage } from '../respond'

/** The agreements' own site. `type` 6: privacy policy, else user agreement. */
answer(
  'pages/index/agreement',
  ({ fields }) => {
    const { title, html } = fields.type === '6' ? privacyPolicy : userAgreement
    return webPage(`<!doctype html>
<html lang="zh-Hans">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="/static/setting/about_us/logo.png">
<title>${title}</title>
<style>body { max-width: 440px; margin: 0 auto; padding: 20px; color: #2d2d2d; font: 16px/1.8 sans-serif }
h2 { font-size: 18px } img { max-width: 100% } table { border-collapse: collapse } td, th { padding: 6px 8px; border: 1px solid #ddd } th, td:first-child { white-space: nowrap }</style>
<h1>${title}</h1>
${html}
</html>`)
  },
  'guest',
)
