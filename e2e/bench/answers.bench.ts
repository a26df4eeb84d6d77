import { expect, test, type Page } from '@playwright/test'
import type { FrameTimes } from './page.tsx'
import { TEXTS, type TextName } from './texts.ts'

/**
 * Sample answers whose cost per frame grows with their length, because the browser lays out a list
 * or a table as a whole.
 */
const GROWS: readonly TextName[] = ['one list', 'one table']

/** Streams an answer of 50 KB. The cost per frame must not depend on the length of the answer. */
for (const name of Object.keys(TEXTS) as TextName[])
  test(`an answer with ${name} streams in smoothly up to 50 KB`, async ({ page }) => {
    test.setTimeout(300_000)
    await page.goto('/')
    await startAnswerBenchmark(page, 'streamdown', name)
    await measureFramesWhileAnswerGrows(page, 0, 2000)
    const theirs = {
      early: await measureFramesWhileAnswerGrows(page, 2000, 4000),
      late: await measureFramesWhileAnswerGrows(page, 48_000, 50_000),
    }

    await startAnswerBenchmark(page, 'ours', name)
    const first = await measureFramesWhileAnswerGrows(page, 0, 2000)
    const early = await measureFramesWhileAnswerGrows(page, 2000, 4000)
    const middle = await measureFramesWhileAnswerGrows(page, 4000, 48_000)
    const late = await measureFramesWhileAnswerGrows(page, 48_000, 50_000)
    const end = await page.evaluate(() => window.finish!(50_000))
    const all = [first, early, middle, late]

    const formatFrameTimeRow = (label: string, timesAt2Kb: FrameTimes, timesAt50Kb: FrameTimes) =>
      `${label.padEnd(12)}${timesAt2Kb.median.toFixed(1)} ms at 2 KB, ${timesAt50Kb.median.toFixed(1)} ms at 50 KB`
    console.log(`\n${name}\n${formatFrameTimeRow('ours', early, late)}`)
    console.log(formatFrameTimeRow('streamdown', theirs.early, theirs.late))
    console.log(`finished in ${end.toFixed()} ms`)

    expect
      .soft(late.median, 'time per frame, compared with Streamdown')
      .toBeLessThan(theirs.late.median)
    expect.soft(Math.max(...all.map(({ max }) => max)), 'longest frame, in ms').toBeLessThan(50)
    expect
      .soft(Math.max(...all.map(({ blocks }) => blocks)), 'blocks that change in one frame')
      .toBeLessThanOrEqual(3)
    if (!GROWS.includes(name))
      expect
        .soft(late.median, 'time per frame at 50 KB')
        .toBeLessThanOrEqual(Math.max(1, 2 * early.median))
  })

const startAnswerBenchmark = (page: Page, renderer: string, textName: TextName) =>
  page.evaluate(([by, text]) => window.start?.(by, text), [renderer, textName] as const)

const measureFramesWhileAnswerGrows = (page: Page, from: number, to: number): Promise<FrameTimes> =>
  page.evaluate(async ([first, last]) => window.grow!(first, last), [from, to] as const)
