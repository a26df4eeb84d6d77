import { afterEach, expect, test, vi } from 'vitest'
import { createAccountStore } from '../state/account.ts'
import { createTestApp } from '../state/testApp.ts'
import { openFromUrl } from './openFromUrl.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each<[string, string[], string]>([
  ['?review=9', ['document_review'], '?review=9'],
  ['?thread=42&review=9', ['document_review'], '?thread=42&review=9'],
  ['?openMyFiles=1&thread=42&review=9', ['files'], ''],
  ['?tutorials=1&review=9', ['tutorials'], ''],
  ['?tour=1&review=9', [], ''],
  ['?review=0', [], '?review=0'],
])('starting with %s opens %j and leaves "%s" in the address', (search, opened, left) => {
  vi.useFakeTimers()
  const page = new URL(`https://qv.example/v2/chat${search}`)
  vi.stubGlobal('location', page)
  vi.stubGlobal('history', {
    state: null,
    replaceState: (_state: null, _title: string, address: string) => {
      page.href = new URL(address, page).href
    },
  })
  const { app, open } = createTestApp()
  openFromUrl({ ...app, account: createAccountStore({}) })
  vi.runAllTimers()
  expect(open()).toEqual(opened)
  expect(page.search).toBe(left)
})
