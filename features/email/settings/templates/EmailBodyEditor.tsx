import { Braces, Code, FileUp, Info, Monitor, Smartphone } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { toast } from 'sonner'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { useFileChooser } from '@/ui/controls/useFileChooser'
import { Later } from '@/ui/Later'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { looksLikeLayoutHtml, wrapAdaptiveEmailHtml } from '../../adaptiveMail'
import type { TemplateParameter } from '../../emailRecords'
import type { VisualEditorHandle } from './VisualEditor'

type EditorMode = 'visual' | 'html' | 'preview'

interface EmailBodyEditorProps {
  /** HTML. */
  content: string
  onChange(html: string): void
  disabled?: boolean
  placeholder?: string
  parameters?: readonly Pick<TemplateParameter, 'key' | 'label'>[]
  defaultMode?: EditorMode
}

const visualEditor = () => import('./VisualEditor')

const previews = [
  { label: 'Desktop preview', width: 600, Icon: Monitor },
  { label: 'Mobile preview', width: 360, Icon: Smartphone },
]

/** The body of a mail: written as text or as HTML, and shown as it will arrive. */
export function EmailBodyEditor(props: EmailBodyEditorProps) {
  const {
    content,
    onChange,
    disabled = false,
    placeholder = 'Write the email body…',
    parameters = [],
    defaultMode = 'visual',
  } = props
  const [mode, setMode] = useState(() =>
    defaultMode === 'visual' && looksLikeLayoutHtml(content) ? 'html' : defaultMode,
  )
  const [previewWidth, setPreviewWidth] = useState(600)
  const visual = useRef<VisualEditorHandle>(null)
  const chooser = useFileChooser({
    accept: '.html,.htm,text/html',
    multiple: false,
    onChoose: async ([file]) => {
      if (!file) return
      onChange(await file.text())
      setMode('html')
    },
  })

  function showVisual() {
    if (looksLikeLayoutHtml(content)) {
      toast('Visual mode keeps only text, lists, and links. Tables and colors stay on the HTML tab.')
    }
    setMode('visual')
  }

  function insert(key: string) {
    const placeholder = `{{${key}}}`
    if (mode === 'html') onChange(content + placeholder)
    if (mode === 'visual') visual.current?.insert(placeholder)
  }

  const modeButton = (of: EditorMode, label: string, show: () => void, icon?: ReactNode) => (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      aria-pressed={mode === of}
      disabled={disabled && of !== 'preview'}
      onClick={show}
      className={cn('h-7 text-xs', mode === of ? 'bg-accent text-link' : 'text-muted-foreground')}
    >
      {icon}
      {label}
    </Button>
  )

  return (
    <div className="overflow-hidden rounded-lg bg-card ring-1 ring-border">
      <div className="flex flex-wrap items-center gap-0.5 border-b border-border px-1.5 py-1">
        {modeButton('visual', 'Visual', showVisual)}
        {modeButton('html', 'HTML', () => setMode('html'), <Code className="size-3.5" />)}
        {modeButton('preview', 'Preview', () => setMode('preview'), <Monitor className="size-3.5" />)}
        {mode === 'preview' && (
          <span className="ml-1 flex gap-0.5 border-l border-border pl-1.5">
            {previews.map(({ label, width, Icon }) => (
              <IconButton
                key={label}
                label={label}
                aria-pressed={width === previewWidth}
                onClick={() => setPreviewWidth(width)}
                className={cn('rounded-md', width === previewWidth && 'bg-accent text-link hover:text-link')}
              >
                <Icon />
              </IconButton>
            ))}
          </span>
        )}
        <span className="flex-1" />
        {parameters.length > 0 && (
          <ParameterMenu parameters={parameters} disabled={disabled} onChoose={insert} />
        )}
        {chooser.field}
        <Button
          type="button"
          variant="ghost"
          size="sm"
          disabled={disabled}
          onClick={chooser.open}
          className="h-7 text-xs text-muted-foreground"
        >
          <FileUp className="size-3.5" />
          Import HTML
        </Button>
      </div>

      {mode === 'visual' && (
        <Later
          load={visualEditor}
          instead={<div className="h-75" />}
          ref={visual}
          content={content}
          onChange={onChange}
          placeholder={placeholder}
          disabled={disabled}
        />
      )}
      {mode === 'html' && (
        <textarea
          aria-label="HTML"
          placeholder="<p>Hello {{client_name}}</p>"
          spellCheck={false}
          readOnly={disabled}
          value={content}
          onChange={event => onChange(event.target.value)}
          className="block h-75 w-full resize-y bg-transparent px-3 py-2 font-mono text-xs/5 outline-none placeholder:text-muted-foreground"
        />
      )}
      {mode === 'preview' && (
        <div className="overflow-x-auto bg-foreground/6 p-3">
          {/* Other people's HTML: the frame may do nothing at all. */}
          <iframe
            title="Email preview"
            sandbox=""
            srcDoc={wrapAdaptiveEmailHtml(content.trim() || '<p></p>')}
            style={{ width: previewWidth }}
            className="mx-auto block h-90 max-w-full rounded-md bg-white"
          />
        </div>
      )}

      <p className="flex gap-1.5 border-t border-border px-3 py-1.5 text-2xs text-muted-foreground">
        <Info aria-hidden className="size-3.5 shrink-0" />
        Adaptive layout (max 600px). Styled tables and colors: stay on the HTML tab. Visual mode will flatten
        them to plain text.
      </p>
    </div>
  )
}

interface ParameterMenuProps {
  parameters: readonly Pick<TemplateParameter, 'key' | 'label'>[]
  disabled: boolean
  onChoose(key: string): void
}

function ParameterMenu({ parameters, disabled, onChoose }: ParameterMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          disabled={disabled}
          className="h-7 text-xs text-muted-foreground"
        >
          <Braces className="size-3.5" />
          Insert parameter
        </Button>
      </DropdownMenuTrigger>
      {/* The text has the focus again, not the button. */}
      <DropdownMenuContent align="end" onCloseAutoFocus={event => event.preventDefault()}>
        {parameters.map(({ key, label }) => (
          <DropdownMenuItem key={key} onSelect={() => onChoose(key)}>
            {label || key} ({`{{${key}}}`})
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
