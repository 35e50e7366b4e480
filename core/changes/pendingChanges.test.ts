import { describe, expect, it } from 'vitest'
import { pendingChanges } from './pendingChanges'

function shelf(...books: string[]) {
  let shown = books
  const changes = pendingChanges<string[]>(
    () => shown,
    value => {
      shown = value
    },
  )
  return { ...changes, shown: () => shown.join(' ') }
}

const without = (book: string) => (books: string[]) => books.filter(other => other !== book)
const withBook = (book: string) => (books: string[]) => [...books, book]
const accepted = async () => undefined
const refused = async () => {
  throw new Error('refused')
}

describe('pendingChanges', () => {
  it('forgets a refused change alone', async () => {
    const { change, receive, shown } = shelf('a', 'b')
    const first = change(without('a'), refused)
    const second = change(without('b'), accepted)
    receive(withBook('news'))
    expect(shown()).toBe('news')

    await expect(first).rejects.toThrow('refused')
    await second
    expect(shown()).toBe('a news')
  })

  it('sends one change after the other, each knowing what became of the last', async () => {
    const { change } = shelf('a')
    const sent: string[] = []
    const send = async (told: () => string[]) => {
      sent.push(told().join(' '))
      return undefined
    }
    await Promise.all([change(withBook('b'), send), change(withBook('c'), send)])
    expect(sent).toEqual(['a', 'a b'])
  })

  it('takes what the service made of the change', async () => {
    const { change, shown } = shelf('a')
    const done = change(withBook('draft'), async () => withBook('stored'))
    expect(shown()).toBe('a draft')
    await done
    expect(shown()).toBe('a stored')
  })

  it('lays what came meanwhile over an answer that may be older', async () => {
    const { ask, change, receive, shown } = shelf('a', 'b')
    const question = ask()
    await change(without('a'), accepted)
    receive(withBook('c'))
    question.answer(() => ['a', 'b'])
    expect(shown()).toBe('b c')
  })

  it('sends and shows nothing of the former user after a reset', async () => {
    const { change, reset, shown } = shelf('a')
    const sent: string[] = []
    let answer = () => {}
    const first = change(without('a'), () => {
      sent.push('first')
      return new Promise<undefined>(resolve => {
        answer = () => resolve(undefined)
      })
    })
    const waiting = change(withBook('b'), async () => {
      sent.push('waiting')
      return undefined
    })
    await Promise.resolve()
    reset()
    const before = shown()
    answer()
    await Promise.all([first, waiting])
    expect(sent).toEqual(['first'])
    expect(shown()).toBe(before)
  })
})
