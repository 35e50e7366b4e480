import { bridge } from '@/core/desktop/bridge'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/ui/controls/Tabs'
import { ScrollRow } from '@/ui/lists/ScrollRow'
import { NativePageBody, NativePageHeader } from '@/ui/native'
import { DurationSettings } from './DurationSettings'
import { SoundSettings } from './SoundSettings'
import { CallAndMessageSwitches, OtherSwitches } from './SwitchSettings'

const tabs = [
  // Only the desktop program shows cards.
  ...(bridge ? [{ id: 'duration', label: 'Notifications duration', Content: DurationSettings }] : []),
  { id: 'sounds', label: 'Notification sounds', Content: SoundSettings },
  { id: 'calls-messages', label: 'Calls & messages', Content: CallAndMessageSwitches },
  { id: 'other', label: 'Other', Content: OtherSwitches },
]

/** The settings page of everything that calls for the user's attention. */
export default function NotificationSettingsPanel() {
  return (
    <Tabs defaultValue="sounds" className="min-h-0 flex-1 gap-0">
      <NativePageHeader title="Notifications" description="Control how you receive notifications">
        <ScrollRow className="-my-1 py-1">
          <TabsList className="h-8">
            {tabs.map(({ id, label }) => (
              <TabsTrigger key={id} value={id} className="px-3 text-ui">
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        </ScrollRow>
      </NativePageHeader>
      <NativePageBody>
        {tabs.map(({ id, Content }) => (
          // All stay: a switch that is saved nowhere keeps its position while the page is open.
          <TabsContent key={id} value={id} forceMount className="space-y-6 data-[state=inactive]:hidden">
            <Content />
          </TabsContent>
        ))}
      </NativePageBody>
    </Tabs>
  )
}
