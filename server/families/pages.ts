import { privacyPolicy, userAgreement } from '../data/agreements'
import { answer, textPage } from '../respond'

/** The web page with the agreements. `type` 6: privacy policy, else user agreement. */
answer(
  'pages/index/agreement',
  ({ fields }) => {
    const { title, html } = fields.type === '6' ? privacyPolicy : userAgreement
    return textPage(title, html)
  },
  'guest',
)
