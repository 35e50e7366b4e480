import { expect, it } from 'vitest'
import { windowTitle } from './pageTitles'

it.each([
  ['/', undefined, 'Marnu'],
  ['/contacts/', 'Ann Lee', 'Ann Lee — Contacts · Marnu'],
  ['/chats/direct', null, 'Direct · Marnu'],
  ['/settings/sign-in-history', null, 'Sign In History · Marnu'],
])('%s with %s is called "%s"', (path, entity, title) => expect(windowTitle(path, entity)).toBe(title))
