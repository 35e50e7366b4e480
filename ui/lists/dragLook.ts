import { type DndContextProps, type DropAnimation, defaultDropAnimationSideEffects } from '@dnd-kit/core'

/** Of what is being dragged, at the place that it leaves. */
export const HELD_OPACITY = '0.4'

/** The copy under the pointer goes to the place where it was dropped. */
export const dropAnimation: DropAnimation = {
  duration: 200,
  easing: 'cubic-bezier(0.2, 0, 0, 1)',
  sideEffects: defaultDropAnimationSideEffects({ styles: { active: { opacity: HELD_OPACITY } } }),
}

const silence = () => undefined

/** For what only the pointer drags: the library would read out ids. */
export const unspoken: DndContextProps['accessibility'] = {
  announcements: { onDragStart: silence, onDragOver: silence, onDragEnd: silence, onDragCancel: silence },
}
