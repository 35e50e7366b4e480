import { PointerSensor, type PointerSensorProps } from '@dnd-kit/core'
import { flushSync } from 'react-dom'

/**
 * Draws each step of a drag at once. What is let go takes the place that was drawn last: on a busy
 * machine the pointer would have left that long ago.
 */
export class PromptPointerSensor extends PointerSensor {
  constructor(props: PointerSensorProps) {
    super({
      ...props,
      onStart: point => flushSync(() => props.onStart(point)),
      onMove: point => flushSync(() => props.onMove(point)),
    })
  }
}
