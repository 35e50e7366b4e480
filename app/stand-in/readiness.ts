let isAppReady = false

export const isReady = () => isAppReady

export function becomeReady(): void {
  isAppReady = true
}

/** Electron fails here as well: most of it is there once the app is ready, and some settings come too late then. */
export function requireReady(what: string, wanted = true): void {
  if (isAppReady !== wanted)
    throw new Error(`${what} can only be used ${wanted ? 'after' : 'before'} app is ready`)
}
