import { expect, it } from 'vitest'
import deployment from '@/deployment.json'
import { mistakesIn } from '@/scripts/settingsMistakes.mjs'

const { tasksUrl, ...api } = deployment.api

it.each([
  ['the settings that come with the program', deployment, []],
  [
    'a misspelt name',
    { ...deployment, api: { ...api, taskUrl: tasksUrl } },
    ['"api.tasksUrl" is missing.', '"api.taskUrl" is no setting of this program.'],
  ],
  [
    'an address without its protocol',
    { ...deployment, updatesUrl: 'updates.example' },
    [/"updatesUrl".*address/],
  ],
  ['a slash too many', { ...deployment, api: { ...api, tasksUrl: `${tasksUrl}/` } }, [/must not end with/]],
  ['an address switched off', { ...deployment, api: { ...api, tasksUrl: '' } }, []],
])('finds the mistakes in %s', (_what, settings, mistakes) => {
  const found = mistakesIn(settings)
  expect(found).toHaveLength(mistakes.length)
  for (const [index, mistake] of mistakes.entries()) expect(found[index]).toMatch(mistake)
})
