import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { MmsMediaGallery } from './MmsMediaGallery'

const picture = (name: string) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"><title>${name}</title></svg>`
  const url = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
  return { url: `${url}#`, contentType: 'image/svg+xml', size: 1 }
}
const file = (url: string, contentType: string) => ({ url, contentType, size: 1 })
const viewer = page.getByRole('dialog')
const image = () => viewer.element().querySelector('img')!

it('shows pictures one after the other, round and round', async () => {
  const images = [picture('a'), picture('b'), picture('c')]
  await render(<MmsMediaGallery media={images} />)
  await page.getByRole('button').nth(2).click()
  expect(image().src).toBe(images[2]!.url)
  await userEvent.keyboard('{ArrowRight}')
  expect(image().src).toBe(images[0]!.url)
  await viewer.getByRole('button', { name: 'Previous image' }).click()
  expect(image().src).toBe(images[2]!.url)

  await userEvent.click(image())
  await expect.element(viewer).toBeVisible()
  await viewer.click({ position: { x: 5, y: 300 } })
  await expect.element(viewer).not.toBeInTheDocument()

  await page.getByRole('button').nth(0).click()
  await userEvent.keyboard('{Escape}')
  await expect.element(viewer).not.toBeInTheDocument()
})

it('offers a picture that cannot be loaded as a file, and leaves it out of the others', async () => {
  await render(<MmsMediaGallery media={[picture('a'), file('http://localhost:1/roof.jpg', 'image/jpeg')]} />)
  await expect.element(page.getByRole('link', { name: 'roof.jpg' })).toBeVisible()
  await page.getByRole('button').click()
  await expect.element(viewer).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Next image' })).not.toBeInTheDocument()
})

it('links files, plays sound and has no arrows for a single picture', async () => {
  const media = [
    picture('a'),
    file('https://files.example/1/price%20list.pdf', 'application/pdf'),
    file('https://files.example/', 'text/plain'),
    file('https://files.example/hello.mp3', 'application/octet-stream'),
  ]
  await render(<MmsMediaGallery media={media} />)
  const list = page.getByRole('link', { name: 'price list.pdf' })
  await expect.element(list).toHaveAttribute('download', 'price list.pdf')
  await expect.element(page.getByRole('link', { name: 'attachment' })).toBeVisible()
  await expect.poll(() => document.querySelector('audio source')?.getAttribute('type')).toBe('audio/mpeg')
  await page.getByRole('button').nth(0).click()
  await expect.element(viewer).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Next image' })).not.toBeInTheDocument()
})
