import { describe, expect, it } from 'vitest'
import { looksLikeLayoutHtml, unwrapAdaptiveEmailHtml, wrapAdaptiveEmailHtml } from './adaptiveMail'
import {
  buildComposePreviewHtml,
  fillTemplatePlaceholders,
  isValidTemplateParameterKey,
  parameterKeyFromLabel,
} from './templateText'

const page = '<html><body><h1>Own</h1></body></html>'

describe('the stored page', () => {
  it.each(['<p>Hi</p>', '<div><div>a</div></div><div>b</div>', 'İ $& <br>', '<DIV>x</DIV>'])(
    'gives %s back as it was, however often it is wrapped',
    html => {
      const wrapped = wrapAdaptiveEmailHtml(`  ${html}\n`)
      expect(wrapped).toContain(`<div data-marnu-email-body>${html}</div>`)
      expect(wrapAdaptiveEmailHtml(wrapped)).toBe(wrapped)
      expect(unwrapAdaptiveEmailHtml(wrapped)).toBe(html)
    },
  )

  it.each([
    ['', ''],
    [page, page],
  ])('is not put around "%s"', (html, same) => expect(wrapAdaptiveEmailHtml(` ${html} `)).toBe(same))

  it.each([
    ['<body class="a"><td data-marnu-email-body>x</body>', '<td data-marnu-email-body>x'],
    ['<table><td data-marnu-email-body> a<td>b</td></td></table>', 'a<td>b</td>'],
    [page, '<h1>Own</h1>'],
    [' plain ', 'plain'],
  ])('opens %s', (html, content) => expect(unwrapAdaptiveEmailHtml(html)).toBe(content))
})

it.each([
  ['<p>a</p><ul><li><a href="https://example.com">b</a></li></ul>', false],
  ['<TABLE><tr>', true],
  ['<p STYLE = "color:red">', true],
  [page, true],
])('%s needs more than the visual editor: %s', (html, needs) => expect(looksLikeLayoutHtml(html)).toBe(needs))

it('fills only placeholders that have a value, and takes values literally', () => {
  const values = { client_name: ' Tom & $& ', company: ' ' }
  const text = 'Hi {{ client_name }}, {{company}} {{other}} {{constructor}} {{1st}}'
  expect(fillTemplatePlaceholders(text, values)).toBe(
    'Hi Tom & $&, {{company}} {{other}} {{constructor}} {{1st}}',
  )
})

describe('the preview', () => {
  const shown = (mail: Parameters<typeof buildComposePreviewHtml>[0]) =>
    unwrapAdaptiveEmailHtml(buildComposePreviewHtml(mail))

  it.each([
    [{ bodyText: ' One\n\n\nTwo <b>\nthree ' }, '<p>One</p><p>Two &lt;b&gt;<br>three</p>'],
    [{}, '<p></p>'],
    [
      { bodyHtml: wrapAdaptiveEmailHtml('<p>{{name}}</p>'), bodyText: 'typed', values: { name: '<i>"A"' } },
      '<p>&lt;i&gt;&quot;A&quot;</p>',
    ],
  ])('of %o', (mail, html) => expect(shown(mail)).toBe(html))

  it('ends with the signature, whose placeholders stay', () => {
    const signatureHtml = wrapAdaptiveEmailHtml('<b>{{name}}</b>')
    expect(shown({ bodyText: 'Hi', signatureHtml, values: { name: 'Ann' } })).toMatch(
      /^<p>Hi<\/p><div style="[^"]+"><b>\{\{name\}\}<\/b><\/div>$/,
    )
  })
})

it.each([
  ['Client name', 'client_name'],
  [' 2nd visit! ', 'p_2nd_visit'],
  ['—', 'param'],
  ['Größe', 'gr_e'],
  ['__a__', 'a'],
])('makes of the label "%s" the key %s', (label, key) => {
  expect(parameterKeyFromLabel(label)).toBe(key)
  expect(isValidTemplateParameterKey(key)).toBe(true)
})

it.each(['', '1st', 'a-b', 'a\n', 'ä'])('refuses the key "%s"', key =>
  expect(isValidTemplateParameterKey(key)).toBe(false),
)
