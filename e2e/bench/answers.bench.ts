import { expect, test, type Page } from '@playwright/test'
import type { FrameTimes } from './page.tsx'
import { TEXTS, type TextName } from './texts.ts'

/**
 * The browser lays out a list or a table as a whole, so their cost per frame grows with their
 * length.
 */
const GROWS: readonly TextName[] = ['one list', 'one table']

/** Streams an answer of 50 KB. The cost per frame must not depend on the length of the answer. */
for (const name of Object.keys(TEXTS) as TextName[])
  test(name, async ({ page }) => {
    test.setTimeout(300_000)
    await page.goto('/')
    await start(page, 'streamdown', name)
    await grow(page, 0, 2000)
    const theirs = { early: await grow(page, 2000, 4000), late: await grow(page, 48_000, 50_000) }

    await start(page, 'ours', name)
    const first = await grow(page, 0, 2000)
    const early = await grow(page, 2000, 4000)
    const middle = await grow(page, 4000, 48_000)
    const late = await grow(page, 48_000, 50_000)
    const end = await page.evaluate(() => window.finish!(50_000))
    const all = [first, early, middle, late]

    const row = (label: string, at2: FrameTimes, at50: FrameTimes) =>
      `${label.padEnd(12)}${at2.median.toFixed(1)} ms at 2 KB, ${at50.median.toFixed(1)} ms at 50 KB`
    console.log(`\n${name}\n${row('ours', early, late)}`)
    console.log(row('streamdown', theirs.early, theirs.late))
    console.log(`finished in ${end.toFixed()} ms`)

    expect.soft(late.median, 'work beside streamdown').toBeLessThan(theirs.late.median)
    expect.soft(Math.max(...all.map(({ max }) => max)), 'longest task').toBeLessThan(50)
    expect.soft(Math.max(...all.map(({ blocks }) => blocks)), 'blocks').toBeLessThanOrEqual(3)
    if (!GROWS.includes(name))
      expect.soft(late.median, 'work at 50 KB').toBeLessThanOrEqual(Math.max(1, 2 * early.median))
  })

const start = (page: Page, renderer: string, name: TextName) =>
  page.evaluate(([by, text]) => window.start?.(by, text), [renderer, name] as const)

const grow = (page: Page, from: number, to: number): Promise<FrameTimes> =>
  page.evaluate(async ([first, last]) => window.grow!(first, last), [from, to] as const)
