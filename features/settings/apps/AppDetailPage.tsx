import { Check, ShieldCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { toast } from 'sonner'
import { Button } from '@/ui/controls/Button'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import { AppIcon } from './AppIcon'
import { AppStatusBadge, AttentionPill } from './appMarks'
import { type AppState, useAppInstaller, useAppState } from './appStates'
import { useAppSummaries } from './useAppSummaries'

/** What one app does, who can use it, and what it may read. */
export function AppDetailPage({ appId }: { appId: string }) {
  const state = useAppState(appId)
  const summary = useAppSummaries(state ? [state] : []).get(appId)
  if (!state) return null
  const { app, status, canToggle } = state
  const firstTab = app.settingsTabs[0]?.href
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="max-w-4xl space-y-6 px-6 py-6">
        <header className="flex flex-wrap items-start gap-4">
          <AppIcon app={app} size="lg" />
          <div className="min-w-52 flex-1">
            <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
              <h1 className="text-title font-semibold tracking-tight">{app.name}</h1>
              <AppStatusBadge status={status} />
            </div>
            <p className="text-muted-foreground">{app.tagline}</p>
            {summary && (
              <div className="mt-1.5 text-xs text-muted-foreground">
                {summary.attentionText && firstTab ? (
                  <AttentionPill text={summary.attentionText} href={firstTab} />
                ) : (
                  summary.text
                )}
              </div>
            )}
          </div>
          <AppActions state={state} />
        </header>
        <div className="flex flex-col gap-x-10 gap-y-6 md:flex-row">
          <div className="min-w-0 flex-1 space-y-6">
            <Section title="About">
              <p>{app.description}</p>
            </Section>
            <Section title="What you get">
              <TextList texts={app.highlights} icon={<Check className="text-live" />} />
            </Section>
            <Section title="Data access">
              <TextList texts={app.dataAccess} icon={<ShieldCheck className="text-muted-foreground" />} />
            </Section>
          </div>
          <dl className="shrink-0 space-y-4 self-start rounded-lg bg-card p-4 shadow-card ring-1 ring-border md:w-56 dark:bg-foreground/4">
            <Fact name="Who can use it">{app.adminOnly ? 'Admins' : 'Everyone in the workspace'}</Fact>
            {canToggle && (status === 'installed' || status === 'available') && (
              <Fact name="Sidebar" hint="Only on this device">
                {status === 'installed' ? 'Shown' : 'Hidden'}
              </Fact>
            )}
          </dl>
        </div>
      </div>
    </div>
  )
}

function AppActions({ state: { app, status, canToggle } }: { state: AppState }) {
  const { install, uninstall } = useAppInstaller()
  const firstTab = app.settingsTabs[0]?.href
  if (status === 'available') {
    return (
      <Button
        className={NATIVE_BUTTON_CLASS}
        onClick={() => {
          install(app)
          toast.success(`${app.name} added to your sidebar`)
        }}
      >
        Add to sidebar
      </Button>
    )
  }
  if (status !== 'installed') return null
  return (
    <div className="flex gap-2">
      {canToggle && (
        <Button
          variant="outline"
          className={NATIVE_BUTTON_CLASS}
          onClick={() => {
            uninstall(app)
            toast(`${app.name} removed from your sidebar`, {
              action: { label: 'Undo', onClick: () => install(app) },
            })
          }}
        >
          Remove
        </Button>
      )}
      {app.openHref ? (
        <Button asChild className={NATIVE_BUTTON_CLASS}>
          <Link to={app.openHref}>Open {app.name}</Link>
        </Button>
      ) : (
        firstTab && (
          <Button asChild className={NATIVE_BUTTON_CLASS}>
            <Link to={firstTab}>Manage</Link>
          </Button>
        )
      )}
    </div>
  )
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="space-y-1.5">
      <h2 className="font-semibold">{title}</h2>
      {children}
    </section>
  )
}

function TextList({ texts, icon }: { texts: readonly string[]; icon: ReactNode }) {
  return (
    <ul className="space-y-1.5">
      {texts.map(text => (
        <li key={text} className="flex gap-2 [&_svg]:mt-0.5 [&_svg]:size-3.5 [&_svg]:shrink-0">
          {icon}
          {text}
        </li>
      ))}
    </ul>
  )
}

function Fact({ name, hint, children }: { name: string; hint?: string; children: ReactNode }) {
  return (
    <div>
      <dt className="text-2xs text-muted-foreground">{name}</dt>
      <dd className="font-medium">{children}</dd>
      {hint && <dd className="text-2xs text-muted-foreground">{hint}</dd>}
    </div>
  )
}
