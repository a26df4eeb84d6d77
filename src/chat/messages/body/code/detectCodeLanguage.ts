/** Tests that recognize the programming language of a code block. The first match wins. */
const LANGUAGE_PATTERNS: readonly [language: string, fits: (code: string) => boolean][] = [
  ['php', (code) => code.includes('<?php')],
  ['tsx', (code) => /import React|useState/.test(code)],
  ['html', isFullHtmlPage],
  ['python', (code) => code.includes('def ') || (code.includes('import ') && code.includes(':'))],
  ['javascript', (code) => /function|const |let /.test(code)],
  ['css', (code) => ['{', ':', ';'].every((sign) => code.includes(sign))],
  ['sql', (code) => /SELECT|INSERT|CREATE TABLE/.test(code)],
]

/** Guesses the programming language of a code block that doesn't specify one. */
export const detectCodeLanguage = (code: string): string =>
  LANGUAGE_PATTERNS.find(([, matches]) => matches(code))?.[0] ?? 'plaintext'

export function isFullHtmlPage(code: string): boolean {
  return code.includes('<!DOCTYPE') || code.includes('<html')
}
