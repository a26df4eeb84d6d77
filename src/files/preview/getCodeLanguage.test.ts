/*
 * Checks the language found for file names.
 */
import { expect, test } from 'vitest'
import { getCodeLanguage } from './getCodeLanguage.ts'

// `constructor` would match an inherited property if languages were in a plain object.
test.each([
  ['hours.PY', 'python'],
  ['App.tsx', 'typescript'],
  ['env', 'bash'],
  ['go', 'go'],
  ['crew-plan.csv', 'plaintext'],
  ['constructor', 'plaintext'],
])('the file "%s" is highlighted as %s', (name, language) => {
  expect(getCodeLanguage(name)).toBe(language)
})
