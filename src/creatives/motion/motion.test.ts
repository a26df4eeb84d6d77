import { expect, test } from 'vitest'
import type { DesignElement, DesignMotion, DesignPage } from '../document/records.ts'
import { itemMotionFrame, resolveItemAnimation, typewriterLines } from './poses.ts'
import { DEFAULT_MOTION, sceneAtTime } from './scenes.ts'

const createObject = (more: object = {}) =>
  ({
    ...{ id: 'a', name: '', fill: '#000000', type: 'text', text: 'Roof' },
    ...{ x: 0, y: 0, width: 100, height: 100, ...more },
  }) as DesignElement

const createPage = (
  elements: DesignElement[],
  animation: DesignPage['animation'] = null,
): DesignPage => ({
  ...{ title: '', width: 1000, height: 1000, background: '#ffffff', elements, animation },
})

const scenes = [createPage([]), createPage([], { preset: 'none', seconds: 2 }), createPage([])]

test.each<[number, DesignMotion['transition'], object]>([
  [0.2, 'fade', { index: 0, previous: null, opacity: 1, sceneTime: 0.2 }],
  [4.2, 'fade', { index: 1, previous: 0, opacity: expect.closeTo(0.2 / 0.45), x: 0, offset: 4 }],
  [4.2, 'slide', { previous: 0, opacity: 1, x: expect.closeTo(1000 * (1 - 0.2 / 0.45)) }],
  [4.2, 'cut', { previous: null, opacity: 1, x: 0 }],
  [4.5, 'fade', { previous: null, opacity: 1 }],
  [10, 'fade', { index: 2, total: 10, length: 4, sceneTime: expect.closeTo(4, 4) }],
])(
  'sceneAtTime returns the scene that is visible after %s seconds if the transition is %s',
  (time, transition, moment) => {
    expect(sceneAtTime(time, scenes, { ...DEFAULT_MOTION, transition }, 1000)).toMatchObject(moment)
  },
)

test('the animation style of a page animates its objects one after the other, and skips locked objects', () => {
  const style = { preset: 'energetic', phase: 'in', duration: 0.6, stagger: 0.12 } as const
  const elements = [
    createObject(),
    createObject({ locked: true }),
    createObject({ type: 'rect' }),
    createObject(),
  ]
  const resolved = elements.map((each, index) =>
    resolveItemAnimation(each, index, createPage(elements, style), null),
  )
  expect(resolved.map((each) => each?.mode)).toEqual(['custom', 'still', 'custom', 'custom'])
  expect(resolved.map((each) => each?.start)).toEqual([0, 0, 0.12, 0.24])
  expect(resolved.map((each) => each?.enter)).toEqual(['bounce', 'fade', 'slide-left', 'bounce'])

  const short = createPage(elements, { ...style, seconds: 1, stagger: 1 })
  expect(resolveItemAnimation(createObject(), 3, short, null)).toMatchObject({
    start: 0.45,
    duration: 0.275,
  })
})

const restPose = { x: 0, y: 0, scale: 1, rotation: 0, opacity: 1, reveal: 1, crop: false }
const customAnimation = {
  mode: 'custom',
  start: 1,
  end: 2,
  duration: 3,
  easing: 'linear',
  exit: 'fade',
}

test.each<[string, object, number, object]>([
  ['a text without its own animation rises', {}, 0.275, { opacity: 0.5, y: 17.5 }],
  [
    'a picture without its own animation grows in its box',
    { type: 'image' },
    2,
    { scale: 1.0225, crop: true },
  ],
  ['a shape without its own animation stays still', { type: 'rect' }, 0, restPose],
  ['an object with the mode “still” doesn’t move', { animation: { mode: 'still' } }, 0, restPose],
  ['an object is hidden before its start', { animation: customAnimation }, 0.99, { opacity: 0 }],
  [
    'the entrance takes at most half of the visible time',
    { animation: customAnimation },
    1.25,
    { opacity: 0.5 },
  ],
  [
    'the exit takes at most half of the visible time',
    { animation: customAnimation },
    1.75,
    { opacity: 0.5 },
  ],
  ['an object is hidden from its end on', { animation: customAnimation }, 2, { opacity: 0 }],
  [
    'an object moves from its start position to its end position',
    {
      animation: {
        ...customAnimation,
        enter: 'none',
        exit: 'none',
        from: { x: -100 },
        to: { scale: 2 },
      },
    },
    1.5,
    { x: -50, scale: 1.5, opacity: 1 },
  ],
])('object motion: %s', (_what, more, local, pose) => {
  const moving = createObject(more)
  expect(itemMotionFrame(moving, 0, createPage([moving]), DEFAULT_MOTION, local)).toMatchObject(
    pose,
  )
})

test('the typewriter effect continues from line to line', () => {
  const text = { text: 'Ten letter\nSix 👍🏠' }
  expect(typewriterLines(text, 0.5)).toEqual(['Ten lett', ''])
  expect(typewriterLines(text, 0.95)).toEqual(['Ten letter', 'Six 👍'])
})
