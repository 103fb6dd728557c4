import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { campaignPlan } from '../../data/campaign'
import { courseOf, giveCourse, ownedCourses } from '../../data/courses'
import { inCents, inYuan } from '../../data/money'
import { plainBasket, sell } from '../../data/orders'
import { practicesOf } from '../../data/practices'
import { priceFor } from '../../data/sales'
import { lessonPrice, remainingBasket } from '../../data/singleLessons'
import { answer, refuse, textPage, webPage } from '../../respond'
import { guestUser, users } from '../../users'

/** A web page made from a file in `server/data/`. Names in braces, like "{user}", are replaced by their values. */
function pageWith(file: string, values: Record<string, string>) {
  const page = readFileSync(join(import.meta.dirname, '../../data', file), 'utf8')
  return webPage(page.replace(/\{(\w+)\}/g, (text, name) => values[name] ?? text))
}

const weekOf = ([week, lessons]: (typeof campaignPlan)[number]) =>
  `<h3>${week}</h3><ol>${lessons.map(lesson => `<li>${lesson}</li>`).join('')}</ol>`

/** The web page of a campaign. The app shows it inside itself when the user taps a banner with `campaignLink`. */
answer('act/camp', () => pageWith('campaign.html', { days: campaignPlan.map(weekOf).join('') }), 'guest')

/** A web page that links to all campaigns, and has a button for each request that web pages can send to the app. */
answer(
  'act/campaigns',
  ({ fields }) => {
    const user = users.find(({ token }) => token === String(fields.code).replace(/^qadu/, '')) ?? guestUser
    const practice = practicesOf(user).at(-1)
    return pageWith('campaigns.html', {
      user: String(user.id || ''),
      practice: practice ? JSON.stringify({ id: practice.id, date: practice.day }) : '',
      lesson: inYuan(lessonPrice),
      rest: inYuan(remainingBasket(user, 202)?.total ?? inCents(courseOf(202)!.price)),
      camp: priceFor(user, courseOf(203)!),
    })
  },
  'guest',
)

answer(
  'act/camp/rules',
  () => textPage('活动规则', '<p>入营后每天一讲，错过可以回看。</p><p>每位同学限购一次。</p>'),
  'guest',
)

answer('act/camp/buy_action', ({ fields, user }) => {
  const course = courseOf(fields.id)
  if (!course || ownedCourses(user).has(course.id)) return refuse('您已入营，去学习吧')
  return sell(
    user,
    plainBasket(inCents(priceFor(user, course)), () => giveCourse(user, course.id)),
  )
})
