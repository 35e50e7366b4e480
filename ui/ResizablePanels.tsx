import {
  Children,
  type ComponentProps,
  createContext,
  type ReactNode,
  useContext,
  useId,
  useState,
} from 'react'
import { Group, type Layout, Panel, Separator } from 'react-resizable-panels'
import { cn } from '@/core/cn'

// A panel's size is kept under its place in the group.
const PanelId = createContext<string | undefined>(undefined)

interface ResizablePanelGroupProps {
  direction?: 'horizontal' | 'vertical'
  /** The local storage key under which the sizes that the user dragged are kept. */
  autoSaveId?: string
  className?: string
  children?: ReactNode
}

/** Panels side by side, directly inside, with a handle between every two. */
export function ResizablePanelGroup(props: ResizablePanelGroupProps) {
  const { direction = 'horizontal', autoSaveId, className, children } = props
  const ownId = useId()
  const [savedLayout] = useState(() => (autoSaveId ? readLayout(autoSaveId) : undefined))
  return (
    <Group
      data-slot="resizable-panel-group"
      orientation={direction}
      defaultLayout={savedLayout}
      onLayoutChanged={(layout, { isUserInteraction, requestedLayout = layout }) => {
        if (autoSaveId && isUserInteraction) localStorage.setItem(autoSaveId, JSON.stringify(requestedLayout))
      }}
      className={className}
    >
      {Children.map(children, (child, place) => (
        <PanelId value={`${autoSaveId ?? ownId}-${place}`}>{child}</PanelId>
      ))}
    </Group>
  )
}

function readLayout(key: string): Layout | undefined {
  try {
    const layout: unknown = JSON.parse(localStorage.getItem(key) ?? '')
    if (layout && typeof layout === 'object' && Object.values(layout).every(Number.isFinite)) {
      return layout as Layout
    }
  } catch {}
  return undefined
}

interface ResizablePanelProps {
  /** Per cent of the group, like the others. */
  defaultSize?: number
  minSize?: number
  maxSize?: number
  className?: string
  children?: ReactNode
}

export function ResizablePanel({ defaultSize, minSize, maxSize, className, children }: ResizablePanelProps) {
  return (
    <Panel
      data-slot="resizable-panel"
      id={useContext(PanelId)}
      defaultSize={percent(defaultSize)}
      minSize={percent(minSize)}
      maxSize={percent(maxSize)}
      className={className}
    >
      {children}
    </Panel>
  )
}

// The library takes a plain number for pixels.
function percent(size: number | undefined): string | undefined {
  return size === undefined ? undefined : `${size}%`
}

export function ResizableHandle({ className, ...props }: ComponentProps<typeof Separator>) {
  return (
    <Separator
      data-slot="resizable-handle"
      className={cn(
        'w-px bg-border outline-none transition-colors hover:bg-input focus-visible:bg-ring aria-[orientation=horizontal]:h-px aria-[orientation=horizontal]:w-auto data-[separator=active]:bg-ring',
        className,
      )}
      {...props}
    />
  )
}
