import { MessageSquareText, PhoneCall, ShieldCheck, Video } from 'lucide-react'

const offers = [
  {
    icon: PhoneCall,
    title: 'Crystal-clear calls',
    line: 'HD voice over WebRTC with smart routing and call recording.',
  },
  {
    icon: MessageSquareText,
    title: 'Unified messaging',
    line: 'SMS, team chat, and shared inboxes — no more app switching.',
  },
  {
    icon: Video,
    title: 'Built-in video',
    line: 'Spin up a meeting in one click. No downloads, no friction.',
  },
]

/** What the program is for, beside the sign-in form of a wide window. */
export function BrandPanel() {
  return (
    <aside className="hidden w-[44%] max-w-2xl flex-col justify-between gap-10 border-r border-border bg-sidebar p-12 lg:flex">
      <div className="flex items-center gap-3">
        <img src="/icon.svg" alt="Marnu" className="size-9" />
        <span className="text-title font-semibold tracking-tight">marnu</span>
      </div>

      <div className="max-w-md">
        <p className="text-3xl/9 font-semibold tracking-tight">
          Business communications,
          <br />
          <span className="text-link">finally in one place.</span>
        </p>
        <p className="mt-4 text-sm text-muted-foreground">
          Calls, SMS, team chat and video — for teams that move fast.
        </p>
        <ul className="mt-10 flex flex-col gap-6">
          {offers.map(({ icon: Icon, title, line }) => (
            <li key={title} className="flex gap-3.5">
              <span className="flex size-9 shrink-0 items-center justify-center rounded-lg bg-accent text-link">
                <Icon className="size-4.5" />
              </span>
              <div>
                <p className="text-sm font-medium">{title}</p>
                <p className="text-muted-foreground">{line}</p>
              </div>
            </li>
          ))}
        </ul>
      </div>

      <footer className="flex flex-col gap-1 text-xs text-muted-foreground">
        <p className="flex items-center gap-1.5">
          <ShieldCheck className="size-3.5" />
          End-to-end encrypted · SOC 2 ready · Hosted in EU
        </p>
        <p>© {new Date().getFullYear()} Marnu</p>
      </footer>
    </aside>
  )
}
