import { app } from 'electron'

/** Started from its sources, not as an installed program. */
export const runsFromSources = !app.isPackaged

/** `npm run dev`: the pages come from the development server, which reloads them as they change. */
export const usesDevelopmentServer = runsFromSources && process.env.MARNU_DEV === '1'
