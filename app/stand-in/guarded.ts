import { EventEmitter } from 'node:events'

/** Names that tools probe on any object; a missing one of these is no gap. */
const probed = new Set(['then', 'toJSON', 'domain', '__esModule', 'default', 'asymmetricMatch', 'nodeType'])

/** What a class has of Electron's own, with the same types; `Own` are members that only this stand-in could take. */
export type Plays<Real, Own extends keyof Real = never> = Partial<Omit<Real, Own | keyof EventEmitter>>

/**
 * An emitter whose unknown members throw: a host that uses more of Electron than
 * the stand-in plays must hear so at once, not fail somewhere later on `undefined`.
 */
export class Guarded extends EventEmitter {}

Object.setPrototypeOf(
  Guarded.prototype,
  new Proxy(EventEmitter.prototype, {
    get(target, key, self) {
      if (key in target || typeof key === 'symbol' || probed.has(key)) return Reflect.get(target, key, self)
      throw new Error(`${self.constructor.name}.${key} is not in the stand-in`)
    },
    getPrototypeOf: target => target,
  }),
)

/** From now on every method throws as Electron's destroyed objects do; `isDestroyed` answers. */
export function markDestroyed(thing: EventEmitter): void {
  const made = thing.constructor
  Object.setPrototypeOf(
    thing,
    new Proxy(EventEmitter.prototype, {
      get(target, key, self) {
        if (key === 'isDestroyed') return () => true
        if (key === 'constructor') return made
        if (key in target || typeof key === 'symbol' || probed.has(key)) return Reflect.get(target, key, self)
        throw new TypeError('Object has been destroyed')
      },
      getPrototypeOf: () => made.prototype,
    }),
  )
}

/** What listeners get first; `preventDefault` stops what the event announces. */
export function preventable<T extends object>(details?: T) {
  const event = {
    ...(details as T),
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true
    },
  }
  return event
}
