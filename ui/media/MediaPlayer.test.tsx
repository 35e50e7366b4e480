import { createRef } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { MediaPlayer, type MediaPlayerHandle } from './MediaPlayer'

const fetched = vi.fn<typeof fetch>()
const player = page.getByRole('button', { name: 'play', exact: true })

beforeEach(() => {
  fetched.mockReset().mockImplementation(async () => new Response(null, { status: 404 }))
  vi.stubGlobal('fetch', fetched)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it.each([
  ['at once when the file is there', 1, 0],
  ['after 4 s when the third request finds it', 3, 4000],
  ['after 6 s and four requests when none does', 5, 6000],
])('shows %s', async (_, foundAt, wait) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  fetched.mockImplementation(
    async () => new Response(null, { status: fetched.mock.calls.length >= foundAt ? 200 : 404 }),
  )
  await render(<MediaPlayer src="2026/abc.mp3" recordingType="voicemail" />)
  if (wait) {
    await vi.advanceTimersByTimeAsync(wait - 1)
    await expect.element(player).not.toBeInTheDocument()
    await vi.advanceTimersByTimeAsync(1)
  }
  await expect.element(player).toBeInTheDocument()
  expect(fetched).toHaveBeenCalledTimes(Math.min(foundAt, 4))
  expect(fetched.mock.calls[0]).toMatchObject([
    expect.stringMatching(/\/media\/public\/voicemail\/2026\/abc\.mp3$/),
    { method: 'HEAD' },
  ])
})

it('goes to a time and plays on', async () => {
  fetched.mockImplementation(async () => new Response())
  const handle = createRef<MediaPlayerHandle>()
  await render(<MediaPlayer src="abc.mp3" ref={handle} initialVolume={0.5} />)
  await expect.element(player).toBeInTheDocument()
  const audio = document.querySelector('audio')!
  const play = vi.spyOn(audio, 'play').mockResolvedValue()
  handle.current!.seek(30)
  expect(audio.currentTime).toBe(30)
  expect(play).toHaveBeenCalledOnce()
  await expect.poll(() => audio.volume).toBe(0.5)
})

it('stops one recording when another begins', async () => {
  fetched.mockImplementation(async () => new Response())
  await render(['a', 'b'].map(name => <MediaPlayer key={name} src={`${name}.mp3`} />))
  await expect.poll(() => document.querySelectorAll('audio')).toHaveLength(2)
  const [first, second] = document.querySelectorAll('audio')
  const stopped = vi.spyOn(first!, 'pause')
  for (const audio of [first!, second!]) audio.dispatchEvent(new Event('play'))
  expect(stopped).toHaveBeenCalledOnce()
})

it('saves the recording under its own name, else opens its address', async () => {
  const saved: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download)
  })
  const opened = vi.spyOn(window, 'open').mockReturnValue(null)
  fetched.mockImplementation(async () => new Response('sound'))
  await render(<MediaPlayer src="2026/03/abc.mp3" showDownload />)
  const download = page.getByRole('button', { name: 'Download' })
  await download.click()
  await expect.poll(() => saved).toEqual(['abc.mp3'])

  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  await download.click()
  await expect.poll(() => opened.mock.calls[0]?.[0]).toMatch(/\/recordings\/2026\/03\/abc\.mp3$/)
})
