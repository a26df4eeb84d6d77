/*
 * Checks the language detected for one sample per rule and for the fallback.
 */
import { expect, test } from 'vitest'
import { detectCodeLanguage } from './detectCodeLanguage.ts'

// The first three samples also fit the JavaScript rule, so they depend on the order of the rules.
test.each([
  ['<?php function a() {}', 'php'],
  ['const [a] = useState()', 'tsx'],
  ['function a() { return "<html>" }', 'html'],
  ['import os: x', 'python'],
  ['let a = 1', 'javascript'],
  ['a { b: c; }', 'css'],
  ['SELECT 1', 'sql'],
  ['select 1', 'plaintext'],
])('the language of %j is detected as %s', (code, language) => {
  expect(detectCodeLanguage(code)).toBe(language)
})
