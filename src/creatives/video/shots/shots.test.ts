/*
 * Checks the rules for editing shots and the timeline by calling the rule functions directly and
 * comparing the messages, partial changes or request options they return. One render and one set
 * of video options, parsed by the app's own readers, are shared by the tests and never modified;
 * variations are made by spreading overrides into copies. Functions that return changes don't
 * touch the edit, so the reference tests merge the result into the previous edit before taking the
 * next step. Error texts are mostly matched by a fragment, while null means that the edit is
 * allowed.
 */
import { expect, test } from 'vitest'
import type { ShotEdit, TimelineEdit } from '../edits.ts'
import { readVideoOptions } from '../options.ts'
import { readRender } from '../renderRecords.ts'
import { getSelectableSeconds, getRangeWithNewEnd, getRangeWithNewStart } from './clipTimes.ts'
import { PLACEHOLDER_SHOT_EDIT } from './initialEdits.ts'
import { getRenderOptionsForClip, getRenderOptionsForMovie } from './shotRequests.ts'
import { getSavedClips } from './savedClips.ts'
import { getShotDetails, getShotLengthError } from './shotLength.ts'
import {
  getShotReferenceError,
  getStillReferenceError,
  TOO_MANY_REFERENCES,
  addClipFrame,
  getChangesToRemoveReference,
  getChangesToAddOrReplaceReference,
  getChangesToSetReferenceMode,
  getChangesToUseStill,
} from './shotReferences.ts'
import {
  createTimelineDraft,
  toTimelineEdit,
  needsClipReview,
  getTimelineEditError,
} from './timelineRules.ts'

/**
 * The truthy `shot_duration_edit_version` makes `canChangeLength` true. Without it,
 * `getShotLengthError` returns null before it checks anything. The maximum of 60 appears in the
 * expected movie length message.
 */
const options = readVideoOptions({ shot_duration_edit_version: 1, max_seconds: 60 })!

/**
 * The details matter to several tests: the untidy whitespace in the first prompt, a clip of shot 1
 * with 5 seconds of footage trimmed to 4, one shot of each of three kinds, and a clip for shot 8,
 * which the plan doesn't contain.
 */
const render = readRender({
  id: 9,
  revision: 2,
  status: 'completed',
  preview: {
    production_plan: {
      seconds: 12,
      shots: [
        { index: 1, start: 0, seconds: 4, kind: 'generated', prompt: 'A  roof\nat dawn' },
        { index: 2, start: 4, seconds: 4, kind: 'title' },
        { index: 3, start: 8, seconds: 4, kind: 'reuse' },
      ],
    },
  },
  production: {
    clip_files: [
      { shot: 1, file_id: 71, seconds: 4, native_seconds: 5 },
      { shot: 8, file_id: 78 },
    ],
  },
})!

/**
 * Matches shot 1 of the render above, including its saved length of 4 seconds, so an edit without
 * overrides leaves the movie length at 12 seconds.
 */
const createEdit = (changes: Partial<ShotEdit> = {}): ShotEdit => ({
  ...PLACEHOLDER_SHOT_EDIT,
  renderId: 9,
  shot: 1,
  seconds: 4,
  ...changes,
})

// With 6 seconds the movie would have 12 + 6 - 4 = 14 seconds, which is allowed, so only the 5
// seconds of footage can cause the error. Exactly 5 seconds still fit, and regenerating the movie
// skips the footage check.
test.each([
  [{ seconds: 4 }, {}, null],
  [{ seconds: 0 }, {}, 'Choose 1–8 whole'],
  [{ seconds: 4.5 }, {}, 'Choose 1–8 whole'],
  [{ seconds: 6, mode: 'keep_footage' }, {}, 'up to 5 seconds'],
  [{ seconds: 6, mode: 'keep_footage' }, { isMovieRegenerated: true }, null],
  [{ seconds: 5, mode: 'keep_footage' }, {}, null],
] as const)(
  'shot length: an edit with %o and the options %o gives the error %s',
  (changes, how, fault) => {
    const error = getShotLengthError(createEdit(changes), getShotDetails(render, 1, options), how)
    if (fault) expect(error).toContain(fault)
    else expect(error).toBeNull()
  },
)

test('shot length: a change that makes the movie too short is rejected, but nothing is checked if the length can’t be changed', () => {
  // Shortening the shot from 4 to 1 second leaves 6 + 1 - 4 = 3 seconds, just below the minimum of
  // 4.
  const facts = { ...getShotDetails(render, 1, options), movieSeconds: 6 }
  expect(getShotLengthError(createEdit({ seconds: 1 }), facts)).toContain('4–60 seconds')
  expect(
    getShotLengthError(createEdit({ seconds: 0 }), { ...facts, canChangeLength: false }),
  ).toBeNull()
})

const createImage = (id: number) => ({ id, mime: 'image/png' })
const createVideo = (id: number) => ({ id, mime: 'video/mp4' })

test('a video shot can have either two references or one exact starting frame', () => {
  // Merges the changes as a partial update, so fields that they omit keep their previous values.
  const addReference = (before: ShotEdit, file: ReturnType<typeof createImage>) => ({
    ...before,
    ...getChangesToAddOrReplaceReference(before, file),
  })
  // The first picture goes into `reference_file_id`, while the video goes into its own list.
  // Together they reach the limit of two.
  const oneReference = addReference(createEdit(), createImage(5))
  const twoReferences = addReference(oneReference, createVideo(6))
  expect(twoReferences).toMatchObject({
    reference_file_id: 5,
    reference_mode: 'subject',
    reference_video_file_ids: [6],
  })
  expect(getShotReferenceError(twoReferences, createImage(7))).toBe(TOO_MANY_REFERENCES)
  // A file that is already selected passes even at the limit, because selecting it again adds
  // nothing.
  expect(getShotReferenceError(twoReferences, createImage(5))).toBeNull()
  expect(getShotReferenceError(oneReference, { id: 7, mime: 'audio/mpeg' })).toContain(
    'image or short video',
  )

  // Only the lists are emptied. Picture 5 stays in `reference_file_id` and becomes the starting
  // frame.
  const start = { ...twoReferences, ...getChangesToSetReferenceMode('first_frame') }
  expect(start.reference_video_file_ids).toEqual([])
  expect(getShotReferenceError(start, createVideo(6))).toContain('replace the exact starting frame')
  // Replacing the starting frame changes only the file and the lists, so the mode `first_frame` is
  // carried over from `start`.
  expect(addReference(start, createImage(8))).toMatchObject({
    reference_file_id: 8,
    reference_mode: 'first_frame',
  })
  // After the starting frame has been removed, the shot has no references. The next one is a normal
  // visual reference again.
  const none = { ...start, ...getChangesToRemoveReference(start, 5) }
  // The mode in `none` is still `first_frame`, but it has no effect without a file ID. Adding a
  // picture therefore has to set `subject` explicitly.
  expect(addReference(none, createImage(9))).toMatchObject({
    reference_file_id: 9,
    reference_mode: 'subject',
  })
})

test.each([
  [0.5, 0.4],
  [4, 1],
])(
  'shot references: from a clip of %d s, the frame at %d s is used as the reference',
  (seconds, at) => expect(addClipFrame([], 3, seconds)).toEqual([{ shot: 3, at }]),
)

test('the preview image of a shot can be added to its reference images, or replace them all as the starting frame', () => {
  // A picture and a clip frame count equally towards the limit, so this edit is full.
  const twoReferences = createEdit({
    reference_file_id: 5,
    reference_clip_frames: [{ shot: 3, at: 1 }],
  })
  expect(getStillReferenceError(twoReferences, 7, 'subject')).toBe(TOO_MANY_REFERENCES)
  expect(getChangesToUseStill(twoReferences, 7, 'first_frame')).toMatchObject({
    reference_file_id: 7,
    reference_mode: 'first_frame',
    reference_clip_frames: [],
  })
  const start = createEdit({ reference_file_id: 7, reference_mode: 'first_frame' })
  expect(getStillReferenceError(start, 8, 'subject')).toContain('cannot be combined')
  // The still is already the first picture, so only its role changes. The exact comparison also
  // proves that no lists are touched.
  expect(getChangesToUseStill(start, 7, 'subject')).toEqual({ reference_mode: 'subject' })
})

test('shot edits: the user can request one new clip, or new footage for the whole movie', () => {
  const footageKept = createEdit({ mode: 'keep_footage' })
  expect(getRenderOptionsForClip(createEdit())).toMatchObject({
    regeneratedShots: [1],
    shotToReview: 1,
  })
  expect(getRenderOptionsForClip(footageKept)).toMatchObject({
    regeneratedShots: [],
    shotToReview: 1,
  })
  // Shot 2 is a title card and has no footage to regenerate. Shot 1 is in the list, which
  // overrides the user's choice to keep its footage.
  expect(getRenderOptionsForMovie(render, footageKept)).toMatchObject({
    regeneratedShots: [1, 3],
    shotEdit: { mode: 'regenerate' },
  })
  expect(getRenderOptionsForMovie(render, footageKept).shotToReview).toBeUndefined()
})

test('saved clips: labels contain the time range and the content', () =>
  expect(getSavedClips(render).map(({ label }) => label)).toEqual([
    '0–4s · A roof at dawn',
    'Saved source clip 8',
  ]))

// A marked range keeps a length of at least 0.1 seconds: a start moved to 3 pushes the end to 3.1,
// and a start at the very end of a 5-second shot is pulled back to 4.9. An end that isn't set
// counts as the edge of the shot.
test('marked part of a shot: moving one end past the other also moves the other end', () => {
  const none = { focus_start: null, focus_end: null }
  expect(getRangeWithNewStart(none, 2, 5)).toEqual({ focus_start: 2, focus_end: 5 })
  expect(getRangeWithNewStart({ focus_start: 1, focus_end: 2 }, 3, 5)).toEqual({
    focus_start: 3,
    focus_end: 3.1,
  })
  expect(getRangeWithNewStart(none, 5, 5)).toEqual({ focus_start: 4.9, focus_end: 5 })
  expect(getRangeWithNewEnd(none, 2, 5)).toEqual({ focus_start: 0, focus_end: 2 })
  expect(getRangeWithNewEnd({ focus_start: 3, focus_end: 4 }, 2, 5)).toEqual({
    focus_start: 1.9,
    focus_end: 2,
  })
})

// A length reported by the player takes precedence over the expected one, but 12 seconds are cut
// to 8. The length used in the movie lowers the result further, and an unknown length of 0 still
// gives 0.1.
test.each([
  [4, null, undefined, 4],
  [4, 12, undefined, 8],
  [7, 7, 5, 5],
  [0, null, undefined, 0.1],
])(
  'clip length: if %s s are expected, the player reports %s s and the movie uses %s s, the user can select %d s',
  (...row) => {
    const [expected, reported, used, length] = row
    expect(getSelectableSeconds(expected, reported, used)).toBe(length)
  },
)

const facts = { shotSeconds: 4, movieSeconds: 20, maxMovieSeconds: 60, shotCount: 5, maxShots: 12 }
/**
 * `shot` comes after the overrides, so the draft is for shot 3 in all cases. That is why moving it
 * to position 3 is rejected below.
 */
const createTestDraft = (changes: Partial<TimelineEdit>) =>
  createTimelineDraft({
    ...PLACEHOLDER_SHOT_EDIT,
    action: 'insert',
    kind: 'generated',
    prompt: '',
    ...changes,
    shot: 3,
  })
const insert = { seconds: 4, prompt: 'Rain' }

// Most cases break a single rule. Inserting 4 seconds into a 60-second movie exceeds the maximum,
// and removing 4 of 6 seconds leaves only 2. With a single shot and 9 seconds, 5 would remain, so
// the error can only come from the shot count.
test.each([
  [createTestDraft(insert), {}, null],
  [createTestDraft({ ...insert, seconds: 0 }), {}, 'Use 1–8 whole seconds'],
  [createTestDraft({ ...insert, prompt: ' ' }), {}, 'Describe the motion or scene first.'],
  [createTestDraft(insert), { movieSeconds: 60 }, 'between 4 and 60 seconds'],
  [createTestDraft(insert), { shotCount: 12 }, 'already has 12 shots'],
  [
    createTestDraft({ action: 'remove' }),
    { shotCount: 1, movieSeconds: 9 },
    'Keep at least one shot.',
  ],
  [createTestDraft({ action: 'remove' }), { movieSeconds: 6 }, 'between 4 and 60'],
  [createTestDraft({ action: 'move', position: 3 }), {}, 'Choose a different position.'],
  [createTestDraft({ action: 'move', position: 1 }), {}, null],
  // For a title card, the editor starts with the option to animate an image, which requires an
  // image.
  [
    createTestDraft({ action: 'replace', kind: 'title', seconds: 4 }),
    {},
    'Choose the image or video first.',
  ],
  [createTestDraft({ action: 'replace', kind: 'image', seconds: 4, asset_file_id: 3 }), {}, null],
])(
  'timeline edit: getTimelineEditError returns the expected error, case %#',
  (change, more, fault) => {
    const error = getTimelineEditError(change, { ...facts, ...more })
    if (fault) expect(error).toContain(fault)
    else expect(error).toBeNull()
  },
)

test('replacing a shot with an animated image requests a new clip, which has to be reviewed first, but reusing a clip doesn’t', () => {
  const replace = createTestDraft({ action: 'replace', kind: 'reuse', asset_file_id: 71 })
  expect(toTimelineEdit(replace)).toMatchObject({
    kind: 'reuse',
    asset_file_id: 71,
    source_file_id: null,
  })
  expect(needsClipReview(replace)).toBe(false)
  const visualFile = { id: 5, name: 'Roof', mime: 'image/png' }
  // The choice to animate takes precedence over the draft's kind `reuse` and its clip 71: the
  // picture becomes the source of a generated shot instead of its asset.
  const animated = { ...replace, visualChoice: 'animate' as const, visualFile }
  expect(toTimelineEdit(animated)).toMatchObject({
    kind: 'generated',
    asset_file_id: null,
    source_file_id: 5,
  })
  // The selected file object belongs to the draft only; the edit refers to it by ID.
  expect(toTimelineEdit(animated)).not.toHaveProperty('visualFile')
  expect(needsClipReview(animated)).toBe(true)
  // The same animated picture needs no review when it is inserted, since the result depends on the
  // action too.
  expect(needsClipReview({ ...animated, action: 'insert' })).toBe(false)
})
