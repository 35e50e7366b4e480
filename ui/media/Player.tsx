import { Download, Pause, PictureInPicture2, Play, Volume1, Volume2, VolumeX } from 'lucide-react'
import {
  MediaControlBar,
  MediaController,
  MediaDurationDisplay,
  MediaFullscreenButton,
  MediaMuteButton,
  MediaPipButton,
  MediaPlayButton,
  MediaTimeDisplay,
  MediaTimeRange,
  MediaVolumeRange,
} from 'media-chrome/react'
import {
  type ReactNode,
  type Ref,
  type SyntheticEvent,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
  type VideoHTMLAttributes,
} from 'react'
import { IconButton } from '../controls/IconButton'
import './Player.css'

type MediaProps = Omit<VideoHTMLAttributes<HTMLVideoElement>, 'controls' | 'src'>

export type PlayerControl =
  | 'play'
  | 'progress'
  | 'time'
  | 'duration'
  | 'mute'
  | 'volume'
  | 'speed'
  | 'pictureInPicture'
  | 'fullscreen'
  | 'download'

export interface PlayerProps extends MediaProps {
  kind: 'audio' | 'video'
  src: string
  /** What the file is, where its address does not tell. */
  mimeType?: string
  /** In their order from left to right. */
  controls: readonly PlayerControl[]
  /** Says what a control does when the pointer rests on it. */
  tooltips?: boolean
  onDownload?(): void
  ref?: Ref<HTMLMediaElement>
}

/** What the user listens to: the same recording may stand on the page twice. */
let playing: HTMLMediaElement | undefined

/** Plays an address. Heavy: load it when a player first shows. */
export default function Player(props: PlayerProps) {
  const { kind, src, mimeType, controls, tooltips = true, onDownload, ref, ...media } = props
  const element = useRef<HTMLMediaElement>(null)
  useImperativeHandle(ref, () => element.current!)
  const [isBroken, setBroken] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another address has another element
  useEffect(() => {
    const media = element.current!
    return () => {
      // An element that has left the page would go on downloading its film.
      media.pause()
      media.replaceChildren()
      media.removeAttribute('src')
      media.load()
    }
  }, [src])
  function fail(event: SyntheticEvent) {
    setBroken(true)
    media.onError?.(event as SyntheticEvent<HTMLVideoElement>)
  }
  const shown = isBroken ? controls.filter(control => withoutFile.includes(control)) : controls
  const isVideo = kind === 'video'
  const Media = isVideo ? 'video' : 'audio'
  const parts: Record<PlayerControl, ReactNode> = {
    play: <PlayButton noTooltip={!tooltips} />,
    progress: <MediaTimeRange />,
    time: <MediaTimeDisplay noToggle />,
    duration: <MediaDurationDisplay />,
    mute: (
      <MediaMuteButton noTooltip={!tooltips}>
        <VolumeX slot="off" />
        <Volume1 slot="low" />
        <Volume2 slot="medium" />
        <Volume2 slot="high" />
      </MediaMuteButton>
    ),
    volume: <MediaVolumeRange />,
    speed: (
      <SpeedSelect
        onChange={speed => {
          if (element.current) element.current.playbackRate = speed
        }}
      />
    ),
    pictureInPicture: (
      <MediaPipButton noTooltip={!tooltips}>
        <PictureInPicture2 slot="icon" />
      </MediaPipButton>
    ),
    fullscreen: <MediaFullscreenButton noTooltip={!tooltips} />,
    download: (
      <IconButton label="Download" title={tooltips ? 'Download' : undefined} onClick={onDownload}>
        <Download />
      </IconButton>
    ),
  }
  return (
    // Another address is another film: nothing of the old one stays.
    <MediaController
      key={src}
      // The library names it before it knows that it plays sound.
      ref={player => player?.setAttribute('aria-label', isVideo ? 'Video player' : 'Audio player')}
      audio={!isVideo}
      noAutohide={!isVideo}
      noVolumePref
      noMutedPref
      hotkeys={isVideo ? undefined : 'nof'}
    >
      <Media
        slot="media"
        ref={element as Ref<never>}
        preload="metadata"
        playsInline
        {...media}
        onPlay={event => {
          // A file that could not be loaded is asked for again.
          if (isBroken) event.currentTarget.load()
          if (playing !== event.currentTarget) playing?.pause()
          playing = event.currentTarget
          media.onPlay?.(event)
        }}
        onLoadedMetadata={() => setBroken(false)}
        onError={fail}
      >
        <source src={src} type={mimeType} onError={fail} />
      </Media>
      {isVideo && (
        <div slot="centered-chrome">
          <PlayButton noTooltip />
        </div>
      )}
      <MediaControlBar>
        {shown.map(control => (
          <span key={control} ref={ownKeys.includes(control) ? keepKeys : undefined} data-control={control}>
            {parts[control]}
          </span>
        ))}
        {isBroken && (
          <span role="alert" className="text-xs text-muted-foreground">
            The file could not be loaded.
          </span>
        )}
      </MediaControlBar>
    </MediaController>
  )
}

function PlayButton({ noTooltip }: { noTooltip: boolean }) {
  return (
    <MediaPlayButton noTooltip={noTooltip}>
      <Play slot="play" />
      <Pause slot="pause" />
    </MediaPlayButton>
  )
}

/** To play it asks for the file again. */
const withoutFile: PlayerControl[] = ['play', 'download']

const ownKeys: PlayerControl[] = ['speed', 'download']

/** The library takes the space bar and the arrows from whatever stands in a player; these need them. */
function keepKeys(element: HTMLElement | null) {
  element?.addEventListener('keydown', event => {
    if (!event.ctrlKey && !event.metaKey) event.stopPropagation()
  })
}

const speeds = [0.5, 0.75, 1, 1.25, 1.5, 2]

/** A native list: it also opens above a film that fills the screen. */
function SpeedSelect({ onChange }: { onChange(speed: number): void }) {
  const [speed, setSpeed] = useState(1)
  return (
    <select
      aria-label="Speed"
      title="Speed"
      value={speed}
      onChange={event => {
        setSpeed(Number(event.target.value))
        onChange(Number(event.target.value))
      }}
    >
      {speeds.map(choice => (
        <option key={choice} value={choice}>
          {choice}×
        </option>
      ))}
    </select>
  )
}
