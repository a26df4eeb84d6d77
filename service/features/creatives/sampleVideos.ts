/*
 * Fills the video studio with 30 generated videos and five written ones. The records are added
 * right away, but renders, the recording and chat messages are left to a callback for
 * runOnFirstVisit. That callback puts each written video in a different state, and its order
 * matters: the recording has to be in place before the Harbor Street renders, and messages are
 * added last because they're based on the list of renders.
 */
import { newVideoProject, type VideoProject } from '../../../src/creatives/video/project.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import files from '../files/files.ts'
import videoAudio from './videoAudio.ts'
import { createPlan } from './videoPlans.ts'
import videos from './videos.ts'

const MINUTE_MS = 60_000

/**
 * Only the title is required. Whatever else a sample leaves out is taken from a new, empty
 * project.
 */
type Sample = Partial<VideoProject> & Pick<VideoProject, 'title'>

/** Sample videos: many finished ones, and some that are still in progress. */
export default function sampleVideos(world: World) {
  const {
    briefs,
    renders,
    getBrief,
    createRender,
    finishRender,
    getVideoFileIds,
    runOnFirstVisit,
  } = world.use(videos)
  const { addApprovedRecording } = world.use(videoAudio)
  const addSampleVideo = (sample: Sample, daysFromNow: number) =>
    briefs.add({
      kind: 'video',
      name: sample.title,
      data: { ...newVideoProject(), ...sample },
      updated_at: dateTimeFromNow(daysFromNow),
    })
  // Builds a new plan from the current brief on each call, so changes to the brief have to be made
  // before it. The optional source is the render that the new one is based on.
  const createSampleVideoRender = (
    item: ReturnType<typeof addSampleVideo>,
    source?: ReturnType<typeof createRender>,
  ) => createRender(item, createPlan(getBrief(item), false), source)

  // Counts down so that the oldest video is added first: 30 gives 20 + 180 = 200 days ago, and 1
  // gives 26 days ago. That keeps all of them older than the five samples below.
  for (let past = 30; past > 0; past--) {
    const work = WORKS[past % WORKS.length]
    const street = STREETS[past % STREETS.length]
    addSampleVideo(
      { title: `${work}, ${street}`, brief: `A short look at ${street}.` },
      -20 - past * 6,
    )
  }
  const bakery = addSampleVideo(BAKERY, -6)
  const storm = addSampleVideo(STORM, -5)
  const tom = addSampleVideo(TOM, -4)
  const gutters = addSampleVideo(GUTTERS, -2)
  const harbor = addSampleVideo(HARBOR, -1)

  runOnFirstVisit(() => {
    // This render is only created, not finished, unlike the next two.
    createSampleVideoRender(bakery)
    finishRender(createSampleVideoRender(storm))
    finishRender(createSampleVideoRender(tom))
    // Sets a render to look as if it's in the middle of its work, at the second of three shots.
    const { id: current } = renders.change(createSampleVideoRender(gutters).id, {
      status: 'rendering',
      message: 'Creating your video.',
      progress: {
        stage: 'Making shot',
        shot: 2,
        shot_count: 3,
        updated_at: new Date().toISOString(),
      },
    })
    // Completes the render that was left in progress. It's read again here because its status may
    // have changed in the meantime, and one that is no longer rendering is left alone.
    world.job(MINUTE_MS, () => {
      const render = renders.get(current)
      if (render.status === 'rendering') finishRender(render)
    })
    const data = getBrief(harbor)
    // Records the script of this sample, the only one that has one. The ID of the recording has to
    // be in the data before the first render, whose plan is made from it.
    const take = addApprovedRecording(harbor, data.script)
    // Change the data directly, because saving it would create another revision.
    harbor.data = { ...data, production: { ...data.production, speech_id: take.id } }
    const first = finishRender(createSampleVideoRender(harbor))
    // Each render names the previous one as its source, which gives this video a chain of
    // versions.
    const second = finishRender(createSampleVideoRender(harbor, first))
    const third = finishRender(createSampleVideoRender(harbor, second))
    const clip_review = { shot: 3, source_render_id: third.id }
    // The fourth version reuses the plan of the third instead of building a new one, and adds a
    // review of shot 3. The ID in the review and the source both refer to the third render.
    finishRender(createRender(harbor, { ...third.preview.production_plan, clip_review }, third))
    // Use old dates, so that these files aren't at the top of My Files.
    for (const id of [take.file_id, ...getVideoFileIds()])
      world.use(files).change(id, { created_at: dateTimeFromNow(-302) })
    const { getMessages, addMessage } = world.use(conversations)
    for (const { workspace_id, preview } of renders.all()) {
      // Renders can belong to the same thread, so a thread that already has messages is skipped.
      // Otherwise, the brief would be repeated for each version.
      if (getMessages(preview.thread_id).length > 0) continue
      const item = briefs.get(workspace_id)
      // Messages get the date of the video, so the conversation doesn't look newer than the video
      // itself.
      const created_at = item.updated_at
      addMessage(preview.thread_id, { role: 'user', message: getBrief(item).brief, created_at })
      addMessage(preview.thread_id, {
        role: 'assistant',
        message: 'The plan is in the studio.',
        created_at,
      })
    }
  })
}

const BAKERY: Sample = {
  title: 'New gutters at Milton Bakery',
  brief: 'The bakery on Quay Road, dry at last.',
  duration: 12,
}
const STORM: Sample = {
  title: 'Storm damage? Call us',
  brief: 'A branch on a roof, then our van comes around the corner. (demo partial)',
  duration: 12,
}
const TOM: Sample = {
  title: 'Meet Tom',
  brief: 'Tom explains what he checks first on a roof. (demo lip sync)',
  duration: 8,
}
const GUTTERS: Sample = {
  title: 'Clean gutters before winter',
  brief: 'Leaves, a ladder, clear water.',
  duration: 12,
}
const HARBOR: Sample = {
  title: 'A new roof for Harbor Street',
  brief:
    'A calm video about one day on Harbor Street: the old roof in the morning, the crew at work, and the finished roof in the evening light.',
  script:
    'This is Harbor Street at seven in the morning. By noon the old roof is gone. New shingles, row by row. Dry by tonight. Brightwater Roofing. Call us before the next storm.',
  audio: 'Seagulls, a distant hammer, and no music for the first few seconds.',
  duration: 24,
  scenes: [
    { visual: 'The old roof at sunrise, seen from the street', copy: '7:00' },
    { visual: 'The crew takes off the old shingles', copy: '' },
    { visual: 'The finished roof in the evening light', copy: 'Dry by tonight.' },
  ],
}

/**
 * There are 5 works and 7 streets, which have no common factor, so a pair only repeats after 35
 * videos and all 30 titles differ. Number 30 is "Slate repair, Quay Road". With lists of equal
 * length, titles would repeat much sooner.
 */
const WORKS = ['Slate repair', 'Clean gutters', 'A roof check', 'New shingles', 'Before and after']
const STREETS = [
  'Oak Lane',
  'Dunmore Hill',
  'Quay Road',
  'Foundry Road',
  'Elm Court',
  'North Quay',
  'Harbor Street',
]
