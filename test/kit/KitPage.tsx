import * as Icon from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { toast } from 'sonner'
import { UserAvatar } from '@/features/directory/UserAvatar'
import { MmsMediaGallery } from '@/features/texts/MmsMediaGallery'
import { Avatar, type AvatarSize, presenceLabels } from '@/ui/Avatar'
import { Badge } from '@/ui/Badge'
import { Button } from '@/ui/controls/Button'
import { Calendar } from '@/ui/controls/Calendar'
import { Checkbox } from '@/ui/controls/Checkbox'
import { IconButton } from '@/ui/controls/IconButton'
import { Input } from '@/ui/controls/Input'
import { Label } from '@/ui/controls/Label'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@/ui/controls/Select'
import { Switch } from '@/ui/controls/Switch'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/ui/controls/Tabs'
import { Textarea } from '@/ui/controls/Textarea'
import { ScrollArea } from '@/ui/lists/ScrollArea'
import { ChatMediaPlayer } from '@/ui/media/ChatMediaPlayer'
import { LazyPlayer } from '@/ui/media/LazyPlayer'
import {
  NATIVE_ALERT_CLASS,
  NATIVE_BUTTON_CLASS,
  NATIVE_FIELD_CLASS,
  NATIVE_PRIMARY_BUTTON_CLASS,
  NATIVE_SEARCH_CLASS,
  NATIVE_SHEET_CLASS,
  NATIVE_TABLE_HEADER_CLASS,
  NATIVE_TD_CLASS,
  NATIVE_TH_CLASS,
  NativeCheckbox,
  NativeEmpty,
  NativeGroup,
  NativeRow,
  NativeSection,
  NativeSegmented,
  nativeRowClass,
} from '@/ui/native'
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '@/ui/overlays/Command'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/ui/overlays/Dialog'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { FloatingPanel } from '@/ui/overlays/FloatingPanel'
import { type Point, PointerMenu } from '@/ui/overlays/PointerMenu'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '@/ui/overlays/Sheet'
import { Toaster } from '@/ui/overlays/Toaster'
import { Tooltip, TooltipContent, TooltipTrigger } from '@/ui/overlays/Tooltip'
import { Skeleton } from '@/ui/Skeleton'
import { toneFile } from './toneFile'

const people = ['Priya Raman', 'Jonas Weber', 'Tom Okafor', 'Hana Sato', 'Marcus Bell']

const priya = {
  id: 1,
  uuid: 'priya',
  firstName: 'Priya',
  lastName: 'Raman',
  email: 'priya.raman@northfold.example',
}

const pictures = ['#0b7189', '#b9500f', '#6847cf'].map(color => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="400"><rect width="600" height="400" fill="${color}"/></svg>`
  return { url: `data:image/svg+xml,${encodeURIComponent(svg)}`, contentType: 'image/svg+xml', size: 1 }
})

/** `from` names what to import. */
function Part({ title, from, children }: { title: string; from: string; children: ReactNode }) {
  return (
    <section className="mb-5 break-inside-avoid">
      <h2 className="text-2xs font-medium text-muted-foreground">{title}</h2>
      <p className="mb-2 font-mono text-2xs text-muted-foreground select-text">{from}</p>
      {children}
    </section>
  )
}

/** Every control in every state, for the eye alone. `?dark` shows the dark theme. */
export function KitPage() {
  return (
    <div className="columns-1 gap-8 p-6 lg:columns-3 xl:columns-4">
      <Buttons />
      <Fields />
      <Settings />
      <Choices />
      <Avatars />
      <Floating />
      <Table />
      <Dates />
      <Players />
      <Part title="Loading" from="ui/Skeleton">
        <div className="flex items-center gap-3">
          <Skeleton className="size-10 rounded-full" />
          <div className="space-y-2">
            <Skeleton className="h-2.5 w-28" />
            <Skeleton className="h-2.5 w-44" />
          </div>
        </div>
      </Part>
      <Toaster />
    </div>
  )
}

function Buttons() {
  return (
    <Part title="Buttons" from="ui/controls/Button, ui/controls/IconButton, ui/Badge">
      <div className="flex flex-wrap gap-2">
        <Button>Save</Button>
        <Button variant="outline">Outline</Button>
        <Button variant="secondary">Secondary</Button>
        <Button variant="ghost">Ghost</Button>
        <Button variant="destructive">Delete</Button>
        <Button variant="link">Link</Button>
      </div>
      <div className="mt-2 flex flex-wrap items-center gap-2">
        <Button size="sm">Small</Button>
        <Button size="sm">
          <Icon.Plus />
          With icon
        </Button>
        <Button size="lg">Large</Button>
        <Button size="icon-sm" variant="outline" aria-label="Add">
          <Icon.Plus />
        </Button>
        <Button size="icon" variant="outline" aria-label="Add">
          <Icon.Plus />
        </Button>
        <Button disabled>Disabled</Button>
        <Button aria-invalid variant="outline">
          Invalid
        </Button>
      </div>
      <div className="mt-2 flex flex-wrap items-center gap-2">
        <Button className={NATIVE_PRIMARY_BUTTON_CLASS}>Done</Button>
        <Button variant="outline" className={NATIVE_BUTTON_CLASS}>
          Cancel
        </Button>
        <Button variant="destructive" className={NATIVE_BUTTON_CLASS}>
          <Icon.Trash2 />
          Delete
        </Button>
        <IconButton label="Call">
          <Icon.Phone />
        </IconButton>
        <IconButton label="More" disabled>
          <Icon.EllipsisVertical />
        </IconButton>
      </div>
      <div className="mt-2 flex gap-2">
        <Badge>New</Badge>
        <Badge variant="secondary">Draft</Badge>
        <Badge variant="destructive">
          <Icon.CircleAlert />
          Failed
        </Badge>
        <Badge variant="outline">Shared</Badge>
        <Badge asChild>
          <a href="#badge">Open the board</a>
        </Badge>
      </div>
    </Part>
  )
}

function Fields() {
  return (
    <Part title="Fields" from="ui/controls/Label, ui/controls/Input, ui/controls/Textarea">
      <div className="space-y-2">
        <Label htmlFor="company">Company</Label>
        <Input id="company" placeholder="Enter company name" />
        <Input aria-label="Email" aria-invalid defaultValue="maya@northfold" />
        <Input aria-label="Locked" disabled defaultValue="Disabled" />
        <Input aria-label="File" type="file" />
        <Textarea aria-label="Note" placeholder="Write a note" />
        <div className="grid grid-cols-2 gap-2">
          <Input className={NATIVE_FIELD_CLASS} aria-label="Native" placeholder="Native field" />
          <div className="relative">
            <Icon.Search className="absolute top-1.75 left-2 size-3.5 text-muted-foreground" />
            <Input className={NATIVE_SEARCH_CLASS} aria-label="Search" placeholder="Search" />
          </div>
        </div>
      </div>
    </Part>
  )
}

function FormatSelect({ size, className }: { size?: 'sm'; className?: string }) {
  const [value, setValue] = useState('dmy')
  return (
    <Select value={value} onValueChange={setValue}>
      <SelectTrigger size={size} className={className} aria-label="Date format">
        <SelectValue placeholder="Select format" />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value="dmy">DD/MM/YYYY</SelectItem>
        <SelectItem value="mdy">MM/DD/YYYY</SelectItem>
        <SelectItem value="iso" disabled>
          YYYY-MM-DD
        </SelectItem>
      </SelectContent>
    </Select>
  )
}

function Settings() {
  const [on, setOn] = useState(true)
  const [access, setAccess] = useState('write')
  return (
    <Part
      title="Settings"
      from="ui/native: NativeSection, NativeRow, NativeSegmented, NativeEmpty; ui/controls/Select, ui/controls/Switch"
    >
      <NativeSection
        title="Display"
        description="How things look."
        footer="Changes are saved at once."
        actions={
          <Button variant="outline" className={NATIVE_BUTTON_CLASS}>
            Reset
          </Button>
        }
      >
        <NativeRow label="Date format" hint="How dates appear in the app." controlClassName="w-[180px]">
          <FormatSelect size="sm" className={`${NATIVE_FIELD_CLASS} w-full`} />
        </NativeRow>
        <NativeRow label="Sound effects" hint="Play sounds for call events." controlClassName="w-auto">
          <Switch aria-label="Toggle sound effects" checked={on} onCheckedChange={setOn} />
        </NativeRow>
        <NativeRow label="Auto-answer" controlClassName="w-auto">
          <Switch aria-label="Toggle auto-answer" disabled />
        </NativeRow>
        <NativeRow label="Tom Okafor" hint="tom@northfold.example" controlClassName="w-auto">
          <NativeSegmented
            aria-label="Access"
            value={access}
            onChange={setAccess}
            options={[
              { value: 'read', label: 'Read' },
              { value: 'write', label: 'Read & send' },
            ]}
          />
        </NativeRow>
        <NativeEmpty>No one else has access.</NativeEmpty>
      </NativeSection>
      <div className="mt-3 flex gap-2">
        <FormatSelect />
        <FormatSelect size="sm" />
        <Select value="gone">
          <SelectTrigger aria-label="Format">
            <SelectValue placeholder="Select format" />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value="dmy">DD/MM/YYYY</SelectItem>
          </SelectContent>
        </Select>
      </div>
    </Part>
  )
}

function Choices() {
  const [checked, setChecked] = useState(true)
  return (
    <Part
      title="Checkboxes and tabs"
      from="ui/controls/Checkbox, NativeCheckbox of ui/native, ui/controls/Tabs, ui/lists/ScrollArea"
    >
      <div className="flex flex-wrap gap-4">
        {(['Checked', 'Partly', 'Disabled'] as const).map((name, i) => (
          <div key={name} className="flex items-center gap-2">
            <Checkbox id={name} defaultChecked={i === 1 ? 'indeterminate' : true} disabled={i === 2} />
            <Label htmlFor={name}>{name}</Label>
          </div>
        ))}
        <NativeCheckbox label="Voicemail" checked={checked} onToggle={() => setChecked(!checked)} />
        <NativeCheckbox label="Missed" checked={false} disabled onToggle={() => {}} />
      </div>
      <Tabs defaultValue="a" className="mt-3">
        <TabsList>
          <TabsTrigger value="a">Calls & messages</TabsTrigger>
          <TabsTrigger value="b">Other</TabsTrigger>
          <TabsTrigger value="c" disabled>
            Disabled
          </TabsTrigger>
        </TabsList>
        <TabsContent value="a">
          <ScrollArea className="h-20 rounded-md border border-border">
            <div className="p-2">
              {Array.from({ length: 12 }, (_, i) => (
                <p key={i}>Line {i + 1}</p>
              ))}
            </div>
          </ScrollArea>
        </TabsContent>
        <TabsContent value="b">Other things</TabsContent>
      </Tabs>
    </Part>
  )
}

function Avatars() {
  const sizes: AvatarSize[] = ['2xs', 'xs', 'sm', 'md', 'lg', 'xl', '2xl']
  return (
    <Part title="Avatars" from="ui/Avatar, features/directory/UserAvatar">
      <div className="flex items-center gap-2">
        {sizes.map(size => (
          <Avatar key={size} size={size} name="Maya Lindqvist" presence="busy" />
        ))}
      </div>
      <div className="mt-3 flex justify-between gap-2 text-2xs text-muted-foreground">
        {(['online', 'away', 'dnd', 'busy', 'offline'] as const).map((status, i) => (
          <span key={status} className="flex flex-col items-center gap-1.5">
            <Avatar name={people[i]} presence={status} />
            {presenceLabels[status]}
          </span>
        ))}
      </div>
      <div className="mt-3 flex gap-2">
        <button type="button" aria-label="Colleague">
          <UserAvatar
            name="Priya Raman"
            withPresence
            presenceStatus="online"
            withTooltip
            tooltipUser={priya}
          />
        </button>
        <Avatar colorSeed="+14155550164" />
        <Avatar />
        <Avatar name="Broken" imageUrl="/nothing.png" />
        <Avatar name="Yellow" fallbackColor="#FFCD6A" />
      </div>
    </Part>
  )
}

function Floating() {
  const [open, setOpen] = useState<'dialog' | 'alert' | 'native' | 'sheet' | null>(null)
  const [menuPoint, setMenuPoint] = useState<Point | null>(null)
  const [columns, setColumns] = useState(['Name'])
  const toggle = (next: boolean) => !next && setOpen(null)
  return (
    <Part
      title="What floats"
      from="ui/overlays: DropdownMenu, Popover, Command, Tooltip, PointerMenu, Dialog, Sheet, Toaster"
    >
      <div className="flex flex-wrap gap-2">
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button variant="outline">Menu</Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start" className="w-56">
            <DropdownMenuItem>
              <Icon.Phone />
              Call
            </DropdownMenuItem>
            <DropdownMenuItem disabled>
              <Icon.MailCheck />
              Mark as Read
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuSub>
              <DropdownMenuSubTrigger>
                <Icon.Pin />
                Move to folder
              </DropdownMenuSubTrigger>
              <DropdownMenuSubContent>
                <DropdownMenuItem>Customers</DropdownMenuItem>
              </DropdownMenuSubContent>
            </DropdownMenuSub>
            <DropdownMenuSeparator />
            <DropdownMenuLabel>Columns</DropdownMenuLabel>
            {['Name', 'Number'].map(column => (
              <DropdownMenuCheckboxItem
                key={column}
                checked={columns.includes(column)}
                onCheckedChange={on =>
                  setColumns(on ? [...columns, column] : columns.filter(other => other !== column))
                }
                onSelect={event => event.preventDefault()}
              >
                {column}
              </DropdownMenuCheckboxItem>
            ))}
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive">
              <Icon.Trash2 />
              Delete conversation
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">People</Button>
          </PopoverTrigger>
          <PopoverContent align="start" className="w-64 p-0">
            <Command>
              <CommandInput placeholder="Search people…" />
              <CommandList>
                <CommandEmpty>No one found.</CommandEmpty>
                <CommandGroup heading="Colleagues">
                  {people.map(name => (
                    <CommandItem key={name} value={name}>
                      <Avatar name={name} size="xs" />
                      {name}
                    </CommandItem>
                  ))}
                </CommandGroup>
              </CommandList>
            </Command>
          </PopoverContent>
        </Popover>
        <Tooltip>
          <TooltipTrigger asChild>
            <Button variant="outline">Tooltip</Button>
          </TooltipTrigger>
          <TooltipContent>Copy number</TooltipContent>
        </Tooltip>
        <Button
          variant="outline"
          onContextMenu={event => {
            event.preventDefault()
            setMenuPoint({ x: event.clientX, y: event.clientY })
          }}
        >
          Right-click
        </Button>
        <PointerMenu point={menuPoint} onClose={() => setMenuPoint(null)}>
          <DropdownMenuItem>
            <Icon.Reply />
            Reply
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive">
            <Icon.Trash2 />
            Delete
          </DropdownMenuItem>
        </PointerMenu>
        <Button variant="outline" onClick={() => setOpen('dialog')}>
          Dialog
        </Button>
        <Button variant="outline" onClick={() => setOpen('native')}>
          Native dialog
        </Button>
        <Button variant="outline" onClick={() => setOpen('alert')}>
          Confirmation
        </Button>
        <Button variant="outline" onClick={() => setOpen('sheet')}>
          Sheet
        </Button>
        <Button
          variant="outline"
          onClick={() => {
            toast.success('Mailbox sharing updated')
            toast.error('Failed to send SMS', {
              description: 'The number is not valid.',
              action: { label: 'Try again', onClick: () => {} },
            })
          }}
        >
          Toasts
        </Button>
      </div>
      <Dialog open={open === 'dialog'} onOpenChange={toggle}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>New folder</DialogTitle>
            <DialogDescription>Folders group your pins.</DialogDescription>
          </DialogHeader>
          <Input aria-label="Name" placeholder="Name" />
          <FormatSelect />
          <DialogFooter>
            <DialogClose asChild>
              <Button variant="outline">Cancel</Button>
            </DialogClose>
            <Button>Create</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <Dialog open={open === 'native'} onOpenChange={toggle}>
        <DialogContent className={`${NATIVE_SHEET_CLASS} max-w-90`} showCloseButton={false}>
          <DialogHeader className="px-4 pt-3.5 pb-2.5">
            <DialogTitle className="flex items-center gap-2 text-ui">
              <Icon.PhoneForwarded className="size-4 text-muted-foreground" />
              Transfer call
            </DialogTitle>
          </DialogHeader>
          <div className="px-4 pb-3">
            <Input className={NATIVE_FIELD_CLASS} aria-label="Search" placeholder="Search by name…" />
          </div>
          <div className="border-t border-border bg-card p-1.5">
            {people.map(name => (
              <div key={name} className="flex items-center gap-3 px-2.5 py-1.5">
                <Avatar name={name} />
                {name}
              </div>
            ))}
          </div>
        </DialogContent>
      </Dialog>
      <Dialog open={open === 'alert'} onOpenChange={toggle}>
        <DialogContent className={NATIVE_ALERT_CLASS} showCloseButton={false}>
          <Icon.TriangleAlert className="size-6 text-destructive" />
          <DialogTitle className="mt-2 text-ui">Delete agent?</DialogTitle>
          <DialogDescription className="mt-1 text-xs">
            “Night line” will be removed. This cannot be undone.
          </DialogDescription>
          <DialogFooter className="mt-3.5 grid w-full grid-cols-2">
            <DialogClose asChild>
              <Button variant="outline" className={NATIVE_BUTTON_CLASS}>
                Cancel
              </Button>
            </DialogClose>
            <Button variant="destructive" className={NATIVE_BUTTON_CLASS}>
              Delete
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <Sheet open={open === 'sheet'} onOpenChange={toggle}>
        <SheetContent className="p-4">
          <SheetTitle>Task details</SheetTitle>
          <SheetDescription>Order expansion tank</SheetDescription>
        </SheetContent>
      </Sheet>
    </Part>
  )
}

function Table() {
  const rows = [
    ['(415) 555-0190', 'Robocall', 'Jan 12'],
    ['(628) 555-0171', 'Spam caller', 'Jan 9'],
    ['(415) 555-0186', 'Telemarketing', 'Dec 30'],
    ['(628) 555-0103', 'Robocall', 'Dec 18'],
  ]
  return (
    <Part title="Table" from="NativeGroup and the NATIVE_… classes of ui/native">
      <NativeGroup className="overflow-hidden">
        <table className="w-full tabular-nums">
          <thead className={NATIVE_TABLE_HEADER_CLASS}>
            <tr>
              {['Number', 'Reason', 'Date added'].map(title => (
                <th key={title} className={NATIVE_TH_CLASS}>
                  {title}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map((cells, i) => (
              <tr key={i} className={nativeRowClass(i, i === 1)}>
                {cells.map(cell => (
                  <td key={cell} className={NATIVE_TD_CLASS}>
                    {cell}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </NativeGroup>
    </Part>
  )
}

function Dates() {
  const [day, setDay] = useState<Date | undefined>(new Date(2026, 2, 12))
  return (
    <Part title="Calendar" from="ui/controls/Calendar">
      <Calendar
        mode="single"
        selected={day}
        onSelect={setDay}
        defaultMonth={new Date(2026, 2)}
        today={new Date(2026, 2, 10)}
        disabled={new Date(2026, 2, 20)}
        startMonth={new Date(2026, 2)}
      />
      <Calendar
        mode="range"
        captionLayout="dropdown"
        selected={{ from: new Date(2026, 2, 5), to: new Date(2026, 2, 18) }}
        defaultMonth={new Date(2026, 2)}
        today={new Date(2026, 2, 10)}
      />
    </Part>
  )
}

function Players() {
  const [tone] = useState(() => URL.createObjectURL(toneFile(20)))
  const [minimized, setMinimized] = useState(false)
  const [open, setOpen] = useState(false)
  return (
    <Part
      title="Players and panels"
      from="ui/media/LazyPlayer, ui/media/ChatMediaPlayer, ui/overlays/FloatingPanel, features/texts/MmsMediaGallery"
    >
      <div className="rounded-xl border border-border bg-card p-3">
        <LazyPlayer
          kind="audio"
          src={tone}
          controls={['play', 'progress', 'time', 'mute', 'volume', 'download']}
          className="media-player--compact"
        />
        <LazyPlayer
          kind="audio"
          src={tone}
          controls={['play', 'progress', 'time', 'duration', 'mute', 'volume', 'speed']}
        />
        <LazyPlayer kind="audio" src={tone} controls={['play']} className="media-player--play-only" />
        <LazyPlayer kind="audio" ready={false} src={tone} controls={['play']} />
      </div>
      <ChatMediaPlayer url={tone} type="audio" mimeType="audio/wav" className="mt-3" />
      <ChatMediaPlayer url="/film.webm" type="video" mimeType="video/webm" className="mt-3" />
      <MmsMediaGallery
        media={[
          ...pictures,
          { url: 'https://files.example/price%20list%20of%20all%20boilers.pdf', contentType: '', size: 1 },
        ]}
      />
      <Button variant="outline" className="mt-3" onClick={() => setOpen(true)}>
        Panel
      </Button>
      <FloatingPanel
        open={open}
        title="New email"
        icon={Icon.Mail}
        onClose={() => setOpen(false)}
        minimized={minimized}
        onMinimizedChange={setMinimized}
        defaultSize={{ width: 480, height: 320 }}
        minSize={{ width: 300, height: 200 }}
      >
        <Textarea aria-label="Message" className="m-3 w-auto flex-1" />
      </FloatingPanel>
    </Part>
  )
}
