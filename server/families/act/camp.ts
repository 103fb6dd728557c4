import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { courseOf, giveCourse, ownedCourses } from '../../data/courses'
import { inCents, inYuan } from '../../data/money'
import { placeOrder, plainBasket } from '../../data/orders'
import { lessonPrice, remainingBasket } from '../../data/singleLessons'
import { answer, refuse, webPage } from '../../respond'
import { guestUser, users } from '../../users'

/** A campaign with web pages of its own, shown inside the app: see `campaignLink`. */
answer(
  'act/camp',
  ({ fields }) => {
    const user = users.find(({ token }) => token === String(fields.code).replace(/^qadu/, '')) ?? guestUser
    const prices: Record<string, string> = {
      lesson: inYuan(lessonPrice),
      rest: inYuan(remainingBasket(user, 202)?.total ?? inCents(courseOf(202)!.price)),
      camp: courseOf(203)!.price,
    }
    const page = readFileSync(join(import.meta.dirname, '../../data/campaign.html'), 'utf8')
    return webPage(page.replace(/\{(lesson|rest|camp)\}/g, (_, name) => prices[name]!))
  },
  'guest',
)

answer(
  'act/camp/rules',
  () =>
    webPage(`<!doctype html>
<html lang="zh-Hans">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="/static/setting/about_us/logo.png">
<title>活动规则</title>
<style>body { max-width: 440px; margin: 0 auto; padding: 20px; font: 15px/1.8 sans-serif }</style>
<h1>活动规则</h1>
<p>入营后每天 19:30 开课，错过可以回看。</p>
<p>每位同学限购一次。</p>
</html>`),
  'guest',
)

answer('act/camp/buy_action', ({ fields, user }) => {
  const course = courseOf(fields.id)
  if (!course || ownedCourses(user).has(course.id)) return refuse('您已入营，去学习吧')
  return placeOrder(
    user,
    plainBasket(inCents(course.price), () => giveCourse(user, course.id)),
    { pay_type: 1 },
  )
})
