import { expect, it } from 'vitest'
import { linkifyTextNodes } from './splitLinks'

it('links addresses in the text and leaves links, code and scripts alone', () => {
  const page = document.createElement('div')
  page.innerHTML =
    '<p>See www.a.example, <b>or http://b.example/?x=1&amp;y=2</b>.</p>' +
    '<a href="https://c.example">www.c.example</a><pre><i>www.d.example</i></pre><code>www.e.example</code>'
  linkifyTextNodes(page)
  const links = [...page.querySelectorAll('a[target=_blank][rel="noopener noreferrer"]')]
  expect(links.map(link => [link.textContent, link.getAttribute('href')])).toEqual([
    ['www.a.example', 'https://www.a.example'],
    ['http://b.example/?x=1&y=2', 'http://b.example/?x=1&y=2'],
  ])
  const once = page.innerHTML
  linkifyTextNodes(page)
  expect(page.innerHTML).toBe(once)
})
