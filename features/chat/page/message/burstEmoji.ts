const frames = [
  { opacity: 1, transform: 'translate(-50%, -50%) scale(0.6)' },
  { opacity: 1, transform: 'translate(-50%, -120%) scale(1.6)', offset: 0.4 },
  { opacity: 0, transform: 'translate(-50%, -260%) scale(1.1)' },
]

/** Lets an emoji rise from the button that it was chosen with. */
export function burstEmoji(emoji: string, button: Element): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const { left, top, width, height } = button.getBoundingClientRect()
  const burst = document.createElement('span')
  burst.textContent = emoji
  burst.ariaHidden = 'true'
  burst.className = 'pointer-events-none fixed z-100 text-[28px] leading-none'
  burst.style.left = `${left + width / 2}px`
  burst.style.top = `${top + height / 2}px`
  document.body.append(burst)
  burst.animate(frames, { duration: 750, easing: 'ease-out' }).onfinish = () => burst.remove()
}
