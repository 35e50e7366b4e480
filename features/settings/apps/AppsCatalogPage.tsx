import { useState } from 'react'
import { Link } from 'react-router'
import { toast } from 'sonner'
import { Button } from '@/ui/controls/Button'
import { SearchField } from '@/ui/controls/SearchField'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/ui/controls/Tabs'
import { ScrollRow } from '@/ui/lists/ScrollRow'
import {
  NATIVE_BUTTON_CLASS,
  NativeEmpty,
  NativePageBody,
  NativePageHeader,
  NativeSection,
} from '@/ui/native'
import { AppIcon } from './AppIcon'
import { APP_CATEGORIES, type AppCatalogEntry, appAboutHref } from './appCatalog'
import { AttentionPill } from './appMarks'
import { type AppState, manageHref, useAppInstaller, useAppStates } from './appStates'
import { type AppSummary, useAppSummaries } from './useAppSummaries'

const groups = [
  { status: 'installed', title: 'Installed' },
  { status: 'available', title: 'Available' },
  { status: 'coming-soon', title: 'Coming soon' },
] as const

const categoryLabel = (app: AppCatalogEntry) => APP_CATEGORIES.find(({ id }) => id === app.category)!.label

/** All apps that the user can have. */
export default function AppsCatalogPage() {
  const [search, setSearch] = useState('')
  const [chosen, setCategory] = useState('all')
  const states = useAppStates()
  const summaries = useAppSummaries(states)

  const listed = states.filter(({ status }) => status !== 'admin-only')
  const categories = APP_CATEGORIES.filter(({ id }) => listed.some(({ app }) => app.category === id))
  // Another role may have taken the chosen one away.
  const category = categories.some(({ id }) => id === chosen) ? chosen : 'all'
  const wanted = search.trim().toLowerCase()
  const found = listed.filter(
    ({ app }) =>
      (category === 'all' || app.category === category) &&
      `${app.name} ${app.tagline} ${categoryLabel(app)}`.toLowerCase().includes(wanted),
  )

  return (
    <Tabs value={category} onValueChange={setCategory} className="min-h-0 flex-1 gap-0">
      <NativePageHeader
        title="Apps"
        description="Add apps to your sidebar and manage their accounts and settings."
        actions={
          <SearchField
            aria-label="Search apps"
            placeholder="Search apps"
            value={search}
            onChange={setSearch}
            className="w-60"
          />
        }
      >
        {categories.length > 1 && (
          <ScrollRow className="-my-1 py-1">
            <TabsList className="h-8">
              {[{ id: 'all', label: 'All' }, ...categories].map(({ id, label }) => (
                <TabsTrigger key={id} value={id} className="px-3 text-ui">
                  {label}
                </TabsTrigger>
              ))}
            </TabsList>
          </ScrollRow>
        )}
      </NativePageHeader>
      <NativePageBody>
        <TabsContent value={category} className="@container space-y-6">
          {found.length === 0 && <NativeEmpty>No apps match “{search.trim()}”.</NativeEmpty>}
          {groups.map(({ status, title }) => {
            const apps = found.filter(state => state.status === status)
            return (
              apps.length > 0 && (
                <NativeSection key={status} title={title}>
                  {apps.map(state => (
                    <AppRow key={state.app.id} state={state} summary={summaries.get(state.app.id)} />
                  ))}
                </NativeSection>
              )
            )
          })}
        </TabsContent>
      </NativePageBody>
    </Tabs>
  )
}

function AppRow({ state, summary }: { state: AppState; summary?: AppSummary }) {
  const { app } = state
  return (
    <div className="relative grid grid-cols-[auto_minmax(0,1fr)_auto_auto] items-center gap-x-3 px-3 py-2.5 transition-colors first:rounded-t-lg last:rounded-b-lg hover:bg-foreground/3 @max-lg:grid-cols-[auto_minmax(0,1fr)_auto]">
      <AppIcon app={app} />
      <div>
        <div className="flex items-baseline gap-2">
          <Link
            to={appAboutHref(app.id)}
            className="shrink-0 text-ui font-medium outline-none after:absolute after:inset-0 after:rounded-[inherit] focus-visible:after:ring-2 focus-visible:after:ring-ring focus-visible:after:ring-inset"
          >
            {app.name}
          </Link>
          <span className="truncate text-2xs text-muted-foreground">{categoryLabel(app)}</span>
        </div>
        <p className="truncate text-xs text-muted-foreground">{app.tagline}</p>
      </div>
      {summary && (
        <div className="text-xs text-muted-foreground @max-lg:col-start-2 @max-lg:row-start-2 @max-lg:pt-1">
          {summary.attentionText ? (
            <AttentionPill text={summary.attentionText} href={manageHref(app)} />
          ) : (
            summary.text
          )}
        </div>
      )}
      {/* Above the link that fills the row. */}
      <div className="relative col-start-4 @max-lg:col-start-3 @max-lg:row-start-1">
        <AppAction state={state} />
      </div>
    </div>
  )
}

function AppAction({ state: { app, status } }: { state: AppState }) {
  const { install } = useAppInstaller()
  if (status === 'coming-soon') return null
  if (status === 'available') {
    return (
      <Button
        variant="outline"
        className={NATIVE_BUTTON_CLASS}
        aria-label={`Add ${app.name}`}
        onClick={() => {
          install(app)
          toast.success(`${app.name} added to your sidebar`)
        }}
      >
        Add
      </Button>
    )
  }
  const label = app.openHref ? 'Open' : 'Manage'
  return (
    <Button asChild variant="secondary" className={NATIVE_BUTTON_CLASS}>
      <Link to={app.openHref ?? manageHref(app)} aria-label={`${label} ${app.name}`}>
        {label}
      </Link>
    </Button>
  )
}
