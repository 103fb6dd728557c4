/*
 * Passes each sample through `keepSigns` and then `markText`, and compares the HTML of the box
 * afterwards, with brackets in place of the `mark` elements.
 */
import { expect, test } from 'vitest'
import { keepSigns, markText } from './markup'

// In the fourth case the word runs from one element into another, so it gets two marks, one per
// text node.
test.each([
  ['<p>心力衰竭，心律失常</p>', '心', '<p>[心]力衰竭，[心]律失常</p>'],
  ['补充(5%)葡萄糖.', '(5%)葡萄糖.', '补充[(5%)葡萄糖.]'],
  ['<b class="p">pH</b> p', 'p', '<b class="p">[p]H</b> [p]'],
  ['吸<sub>O2</sub>后吸', '吸O', '[吸]<sub>[O]2</sub>后吸'],
  ['a &amp; b &lt;br&gt;', 'amp', 'a &amp; b &lt;br&gt;'],
  ['a &amp; b &lt;br&gt;', '<br>', 'a &amp; b [&lt;br&gt;]'],
  ['<i>PaO2<PaCO2</i>', '<', '<i>PaO2[&lt;]PaCO2</i>'],
  ['PaO2<PaCO2', 'C', 'PaO2&lt;Pa[C]O2'],
  ['<a title="a<b" href=\'/\'>p</a><br/>', 'a', '<a title="a<b" href="/">p</a><br>'],
])('in %s, only "%s" is marked, and no text is lost', (html, word, marked) => {
  const box = document.createElement('div')
  box.innerHTML = keepSigns(html)
  markText(box, word)
  expect(box.innerHTML.replaceAll('<mark>', '[').replaceAll('</mark>', ']')).toBe(marked)
})
