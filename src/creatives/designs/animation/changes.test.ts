/*
 * Checks the document changes behind animation: limits on length and item timing, reasons that
 * block animation, scene swaps and bulk changes. The helpers build small documents whose first
 * page comes from `newCreativeDocument` and whose further pages are passed in, so page index 1 is
 * `pages[0]`. Scenes without their own `seconds` last 4 seconds here, which is behind the totals
 * below.
 */
import { expect, test } from 'vitest'
import { newCreativeDocument, getPages } from '../../document/pages.ts'
import type { CreativeDocument, DesignElement, DesignPage } from '../../document/records.ts'
import { animationSeconds, DEFAULT_MOTION } from '../../motion/scenes.ts'
import {
  changePageAnimation,
  changeDefaultSceneSeconds,
  swapScenes,
  getAnimationBlockReasons,
  removeAnimationsOfUnlockedObjects,
  copyAnimationToAllPages,
} from './changes.ts'

const createObject = (id: string, more: object = {}) =>
  ({
    id,
    name: id,
    type: 'rect',
    x: 0,
    y: 0,
    width: 9,
    height: 9,
    fill: '#000000',
    ...more,
  }) as DesignElement

/**
 * With `seconds` missing or 0 the page gets no animation, and its scene falls back to the default
 * duration.
 */
const createPage = (
  title: string,
  seconds?: number,
  elements: DesignElement[] = [],
): DesignPage => ({
  ...{ title, width: 1080, height: 1080, background: '#ffffff', elements },
  ...(seconds && { animation: { preset: 'none', seconds } }),
})

const createAnimatedDocument = (...pages: DesignPage[]): CreativeDocument => ({
  ...newCreativeDocument(),
  title: 'Storm season',
  motion: DEFAULT_MOTION,
  pages,
})

test('an animation can’t be extended beyond 30 seconds or shortened below an object’s custom timing', () => {
  const full = createAnimatedDocument(createPage('Two', 10), createPage('Three', 10))
  // The scenes go from 4 + 10 + 10 to 10 + 10 + 10 seconds, and exactly 30 is still allowed.
  expect(
    animationSeconds(getPages(changePageAnimation(full, 0, { seconds: 10 })), full.motion),
  ).toBe(30)
  const more = createAnimatedDocument(createPage('Two', 10), createPage('Three', 10.25))
  // The total would be 30.25 seconds here. The page change throws, whereas the change of the
  // default returns the very same document.
  expect(() => changePageAnimation(more, 0, { seconds: 10 })).toThrow('within 30 seconds')
  expect(changeDefaultSceneSeconds(more, 10)).toBe(more)
  // This one starts at 34 seconds, so 33 is accepted although it is above the limit: the change
  // doesn't lengthen the animation.
  const tooLong = createAnimatedDocument(
    createPage('Two', 10),
    createPage('Three', 10),
    createPage('Four', 10),
  )
  expect(changePageAnimation(tooLong, 1, { seconds: 9 }).pages?.[0]?.animation?.seconds).toBe(9)

  // The object's animation ends at second 3, so a scene of 2 seconds is refused and one of exactly
  // 3 fits.
  const timed = createObject('Late', { animation: { mode: 'custom', start: 1, end: 3 } })
  const late = createAnimatedDocument(createPage('Two', 0, [timed]))
  expect(() => changePageAnimation(late, 1, { seconds: 2 })).toThrow('Adjust item timing')
  expect(changeDefaultSceneSeconds(late, 2)).toBe(late)
  expect(changeDefaultSceneSeconds(late, 3).motion?.scene_seconds).toBe(3)
})

// The first page counts too: six titles make seven pages, and 4 + 30 seconds are too long even
// with just four pages.
test.each<[CreativeDocument, RegExp[]]>([
  [createAnimatedDocument(createPage('Two')), []],
  [createAnimatedDocument({ ...createPage('Two'), height: 1350 }), [/equal-sized/]],
  [
    createAnimatedDocument(...'234567'.split('').map((title) => createPage(title))),
    [/up to six pages/],
  ],
  [
    createAnimatedDocument(createPage('Two', 10), createPage('Three', 10), createPage('Four', 10)),
    [/30 seconds/],
  ],
])(
  'getAnimationBlockReasons explains why a design can’t be animated (case %#)',
  (document, reasons) => {
    expect(getAnimationBlockReasons(document)).toEqual(
      reasons.map((reason) => expect.stringMatching(reason)),
    )
  },
)

test('moving a scene also moves its guides and animation, and the design keeps its title', () => {
  const editor = { guides: [{ id: 'g', axis: 'x', position: 40 }] } as const
  const document = {
    ...createAnimatedDocument(
      { ...createPage('Offer', 5, [createObject('House')]), background: '#16324f' },
      createPage('Call us'),
    ),
    editor: { guides: [...editor.guides] },
    elements: [createObject('Sun')],
  }
  // The scene at index 1 becomes the first page, whose fields sit on the document itself. It has
  // no guides, so `editor` must not be left over from the page it replaced.
  const moved = swapScenes(document, 1, 0)
  expect(moved).toMatchObject({ title: 'Storm season', background: '#16324f' })
  expect(moved.elements[0]?.id).toBe('House')
  expect(moved.animation?.seconds).toBe(5)
  expect(moved).not.toHaveProperty('editor')
  expect(moved.pages?.map(({ title }) => title)).toEqual(['Storm season', 'Call us'])
  expect(moved.pages?.[0]).toMatchObject({ editor, elements: [{ id: 'Sun' }] })
})

test('applying an animation style to all pages keeps each page’s duration, and resetting item animations skips protected objects', () => {
  const own = { mode: 'still' } as const
  const document = createAnimatedDocument(
    { ...createPage('Two', 6), animation: { preset: 'energetic', stagger: 0.3, seconds: 6 } },
    createPage('Three', 0, [
      createObject('a', { animation: own }),
      createObject('b', { animation: own, locked: true }),
    ]),
  )
  // The scenes without their own duration get the 4 seconds they had so far written into their
  // animation.
  expect(getPages(copyAnimationToAllPages(document, 1)).map(({ animation }) => animation)).toEqual(
    [4, 6, 4].map((seconds) => ({ preset: 'energetic', stagger: 0.3, seconds })),
  )
  expect(
    removeAnimationsOfUnlockedObjects(document.pages![1]!).elements.map(
      ({ animation }) => animation,
    ),
  ).toEqual([null, own])
})
