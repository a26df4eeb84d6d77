import { expect, test } from 'vitest'
import { readVideoOptions } from './options.ts'
import {
  buildNextVideoInSeries,
  buildNewVideoProject,
  resetSettingToAutomatic,
  setOpeningFrame,
  mergeProductionSettings,
  replaceProjectReferences,
  setMainPicture,
} from './editProject.ts'
import {
  defaultVideoProduction,
  newVideoProject,
  normalizeVideoProject,
  type VideoProject,
} from './project.ts'
import {
  adjustSettingsToVideoModel,
  setApprovedRecording,
  setVoiceUsage,
} from './projectRecording.ts'
import {
  getSceneSoundOfSimpleVideo,
  setLipSync,
  setNarration,
  setSceneSoundOfSimpleVideo,
  setSceneSound,
} from './projectSound.ts'
import { generateBlockReason, videoReadinessSteps } from './readiness.ts'

const models = [
  { id: 'auto', available: true },
  { id: 'veo-lite', available: true, reference_images: false },
  { id: 'speaking', available: true, audio_reference: true },
  { id: 'gone', available: false },
  { id: 'lost voice', available: false, audio_reference: true },
]
const options = readVideoOptions({
  available: true,
  generate_authorization_version: 1,
  panel_conversation_version: 1,
  max_seconds: 60,
  video_models: models,
})

test('video brief: loading adds missing fields and keeps unknown ones', () => {
  const stored = {
    title: null,
    brief: null,
    scenes: [{ visual: null, reference_file_ids: [] }],
    x: 1,
  }
  expect(normalizeVideoProject(stored)).toEqual({
    ...newVideoProject(),
    scenes: [{ visual: '', copy: '' }],
    x: 1,
  })
  const { production } = normalizeVideoProject({ production: { workflow: 'simple' } })
  expect(production).toEqual({ ...defaultVideoProduction(), workflow: 'simple' })
})

test('video brief: changing a setting also updates the settings that depend on it', () => {
  const start = buildNewVideoProject('simple', options)
  expect(start.production).toMatchObject({ video_model: 'veo-lite', narration: 'captions' })

  const spoken = mergeProductionSettings(start, { video_model: 'speaking', lip_sync: true }, [
    'video_model',
  ])
  expect(adjustSettingsToVideoModel(spoken, start, options).production).toMatchObject({
    narration: 'voice',
    lip_sync: false,
    output_size: 'web',
    manual_fields: ['narration', 'video_model'],
  })

  // Deselecting the speech-driven model also resets the smaller size that was set for it.
  const driven = adjustSettingsToVideoModel(spoken, start, options)
  const left = adjustSettingsToVideoModel(
    setSceneSoundOfSimpleVideo(driven, 'silent', options),
    driven,
    options,
  )
  expect(left.production).toMatchObject({ video_model: 'auto', output_size: '720p' })

  const silent = setSceneSound(mergeProductionSettings(start, { lip_sync: true }), 'silent')
  expect(silent.production).toMatchObject({ lip_sync: false, narration: 'captions' })
  expect(resetSettingToAutomatic(silent, 'narration').production).toMatchObject({
    narration: 'voice',
    manual_fields: ['video_model'],
  })

  const recorded = setApprovedRecording(start, { id: 5, suggested_seconds: 2.2 })
  expect(recorded).toMatchObject({ duration: 4, production: { speech_id: 5, narration: 'voice' } })

  const next = buildNextVideoInSeries({ ...recorded, title: 'x'.repeat(190), script: 'Hello' })
  expect(next).toMatchObject({ script: '', duration: 8, production: { speech_id: null } })
  expect([next.title.length, next.production.series.length]).toEqual([190, 100])
})

test('video brief: removing a reference also removes it from the scenes', () => {
  const references = [1, 2].map((file_id) => ({ file_id, notes: '' }))
  const scenes = [
    { visual: 'a', copy: '', reference_file_ids: [1, 2] },
    { visual: 'b', copy: '', reference_file_ids: [1] },
  ]
  const changed = replaceProjectReferences(
    { ...newVideoProject(), references, scenes },
    [references[1]!],
    2,
  )
  expect(changed.scenes).toEqual([
    { visual: 'a', copy: '', reference_file_ids: [2] },
    { visual: 'b', copy: '' },
  ])
  expect(changed.production.manual_fields).toEqual(['source_file_id'])
})

const idea = { ...newVideoProject(), brief: 'A roof' }
const cases: [string, VideoProject, string][] = [
  ['an idea is enough', idea, ''],
  ['an empty brief', newVideoProject(), 'Add your idea'],
  ['a length with half a second', { ...idea, duration: 8.5 }, 'from 4 to 60 seconds'],
  ['a length above the limit', { ...idea, duration: 61 }, 'from 4 to 60 seconds'],
  [
    'a video model that is no longer available',
    mergeProductionSettings(idea, { video_model: 'gone' }),
    'is unavailable',
  ],
  [
    'lip sync without a recording',
    mergeProductionSettings(idea, { lip_sync: true }),
    'approve the audio',
  ],
  [
    'a speech-driven model without a picture',
    mergeProductionSettings(idea, { video_model: 'speaking', speech_id: 3 }),
    'Choose a main picture',
  ],
  [
    'a subject picture for a model that doesn’t support it',
    mergeProductionSettings(
      { ...idea, source_file_id: 9 },
      { video_model: 'veo-lite', source_role: 'subject' },
    ),
    'does not support subject references',
  ],
]

test.each(cases)('video readiness: %s', (_, project, reason) => {
  const facts = { project, options, threadId: null }
  const actualReason = generateBlockReason({ ...facts, busy: false })
  expect(actualReason).toContain(reason)
  // The checklist below the brief has to agree.
  expect(videoReadinessSteps(facts).every(({ done }) => done)).toBe(actualReason === '')
})

test.each([
  [
    'animating speech selects a speech-driven model',
    (spoken: VideoProject) => setVoiceUsage(spoken, 'audio_reference', options),
    { video_model: 'speaking', lip_sync: false, native_audio: false, speech_id: 7 },
  ],
  [
    'lip sync after generation resets the model to automatic',
    (spoken: VideoProject) =>
      setVoiceUsage(setVoiceUsage(spoken, 'audio_reference', options), 'lip_sync', options),
    { video_model: 'auto', lip_sync: true, narration: 'voice' },
  ],
  [
    'turning narration off removes the recording and the speech-driven model',
    (spoken: VideoProject) =>
      setSceneSoundOfSimpleVideo(
        setVoiceUsage(spoken, 'audio_reference', options),
        'original',
        options,
      ),
    { video_model: 'auto', lip_sync: false, speech_id: null, native_audio: true },
  ],
  [
    'an unavailable speech-driven model doesn’t turn narration on again',
    (spoken: VideoProject) => {
      const lost = mergeProductionSettings(spoken, { video_model: 'lost voice' })
      return adjustSettingsToVideoModel(
        setSceneSoundOfSimpleVideo(lost, 'silent', options),
        lost,
        options,
      )
    },
    { video_model: 'auto', narration: 'captions', speech_id: null },
  ],
  [
    'switching to captions turns lip sync off',
    (spoken: VideoProject) => setNarration(setLipSync(spoken, true), 'captions'),
    { lip_sync: false, narration: 'captions', native_audio: false },
  ],
  [
    'lip sync turns narration on',
    (spoken: VideoProject) => setLipSync(setSceneSound(spoken, 'original'), true),
    { lip_sync: true, narration: 'voice', native_audio: false },
  ],
  [
    'automatic narration keeps lip sync',
    (spoken: VideoProject) => setNarration(setLipSync(spoken, true), 'auto'),
    { lip_sync: true, narration: 'voice' },
  ],
])('video voice use: %s', (_, choose, production) => {
  const spoken = setApprovedRecording(newVideoProject(), { id: 7, suggested_seconds: 9 })
  expect(choose(spoken).production).toMatchObject(production)
})

test('video brief: an image can become the first frame, and choosing no image is saved as the user’s choice', () => {
  const brief = { ...newVideoProject(), references: [{ file_id: 4, notes: 'For review' }] }
  const chosen = setOpeningFrame(brief, 4, 'Approved')
  expect(chosen).toMatchObject({
    source_file_id: 4,
    references: [{ file_id: 4, notes: 'Approved' }],
    production: { source_role: 'first_frame', manual_fields: ['source_file_id', 'source_role'] },
  })
  expect(setMainPicture(chosen, null).production.manual_fields).toContain('source_file_id')
  expect(resetSettingToAutomatic(chosen, 'source_file_id').production.manual_fields).toEqual([
    'source_role',
  ])
  expect(
    getSceneSoundOfSimpleVideo(mergeProductionSettings(brief, { narration: 'captions' })),
  ).toBe('silent')
})
