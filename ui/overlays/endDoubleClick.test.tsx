import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { aboveDialogs } from './aboveDialogs'
import { endPressesHere, endPressesOnCall } from './endDoubleClick'

it('presses nothing in the page by a press that was meant for a call which has just ended', async () => {
  const call = vi.fn()
  await render(
    <>
      <button type="button" {...aboveDialogs}>
        Hang up
      </button>
      <button type="button" onClick={call}>
        Call
      </button>
    </>,
  )
  const below = page.getByRole('button', { name: 'Call' })
  function press(timeStamp: number) {
    const events = [new PointerEvent('pointerdown'), new MouseEvent('click', { detail: 1, bubbles: true })]
    for (const event of events) {
      Object.defineProperty(event, 'timeStamp', { value: timeStamp })
      below.element().dispatchEvent(event)
    }
  }
  await userEvent.hover(page.getByRole('button', { name: 'Hang up' }))
  endPressesOnCall()
  press(performance.now())
  expect(call).not.toHaveBeenCalled()
  press(performance.now() + 1000)
  expect(call).toHaveBeenCalledOnce()
  await below.hover()
  await new Promise(resolve => setTimeout(resolve, 500))
  endPressesOnCall()
  press(performance.now())
  expect(call).toHaveBeenCalledTimes(2)
})

const hangUp = vi.fn()

function Calls() {
  const [names, setNames] = useState(['Ann', 'Ben', 'Cho'])
  return names.map(name => (
    <button
      type="button"
      key={name}
      className="block h-10 w-20"
      onClick={event => {
        endPressesHere(event)
        hangUp(name)
        setNames(names.filter(other => other !== name))
      }}
    >
      {name}
    </button>
  ))
}

it('presses nothing that comes in the same place by a second press there, and anything elsewhere at once', async () => {
  await render(<Calls />)
  await page.getByText('Ann').click()
  await page.getByText('Ben').click()
  expect(hangUp).toHaveBeenCalledExactlyOnceWith('Ann')
  await page.getByText('Cho').click()
  expect(hangUp).toHaveBeenCalledWith('Cho')
})
