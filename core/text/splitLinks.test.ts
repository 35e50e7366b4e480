import { expect, it } from 'vitest'
import { splitLinks } from './splitLinks'

// Links are written [value] or, where the address to open differs, [value → href].
it.each([
  ['', ''],
  ['No address here', 'No address here'],
  ['See www.example.com/a!', 'See [www.example.com/a → https://www.example.com/a]!'],
  ['See https://example.com/a.', 'See [https://example.com/a].'],
  ['Really? (http://example.com!)', 'Really? ([http://example.com]!)'],
  ['(https://example.com/a_(b))', '([https://example.com/a_(b)])'],
  ['https://example.com/a_(b)_(c).', '[https://example.com/a_(b)_(c)].'],
  ['HTTPS://EXAMPLE.COM/A', '[HTTPS://EXAMPLE.COM/A]'],
  ['awww.example.com', 'awww.example.com'],
  ['say "https://example.com" <www.a.b>', 'say "[https://example.com]" <[www.a.b → https://www.a.b]>'],
  ['hmm www... http://?', 'hmm www... http://?'],
  ['http://a.b http://c.d', '[http://a.b] [http://c.d]'],
])('%s', (text, expected) => {
  const segments = splitLinks(text)
  const written = segments.map(segment => {
    if (segment.type === 'text') return segment.value
    return segment.href === segment.value ? `[${segment.value}]` : `[${segment.value} → ${segment.href}]`
  })
  expect(written.join('')).toBe(expected)
  expect(segments.map(segment => segment.value).join('')).toBe(text)
})
