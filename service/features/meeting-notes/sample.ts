/*
 * Supplies the meetings that exist at the start, plus the transcript and notes that the transcribe
 * and analyze jobs store. Plain text is turned into timed lines with alternating speakers, and
 * people, customers and jobs come from the shared company data so that names agree across
 * features. The meetings module imports these values, while this one takes only types from it, so
 * there’s no import cycle at run time. Dates are calculated once, when the module loads.
 */
import { CUSTOMERS, JOBS, PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { Meeting, Segment } from './meetings.ts'

/**
 * Taken by position, so the order of PEOPLE matters. The texts below write some first names out,
 * and reordering that list would make the attendees contradict them.
 */
const [maya, tom, priya] = PEOPLE
/**
 * Also by position. The bakery’s transcript and follow-up email address the second customer by
 * first name, so that entry has to remain the same person.
 */
const [whitfield, milton, dunmore] = CUSTOMERS
/**
 * The first two jobs supply the titles of the bakery and color meetings.
 */
const [harborStreet, bakery] = JOBS

/** Creates the transcript of a sample meeting from lines of text. The two speakers take turns. */
const createTranscriptSegments = (
  speakers: [string, string],
  transcript: string,
): Omit<Segment, 'id'>[] => {
  // Running total shared by the calls of the map callback below. It relies on the lines being
  // processed in order, and it starts again at 0 for each transcript.
  let seconds = 0
  return transcript
    .trim()
    .split('\n')
    .map((text, index) => {
      // Saved before the line’s own length is added, so it marks the beginning of the line. A line
      // lasts 4 seconds plus one for every 14 characters: the first line of NEW_TRANSCRIPT has 43,
      // so it starts at 0 and the second at about 7.1 seconds. The results are fractions, not
      // whole seconds.
      const timestamp_start = seconds
      seconds += 4 + text.length / 14
      return { speaker_label: speakers[index % 2]!, timestamp_start, text: text.trim() }
    })
}

/**
 * One line is one turn, and the speaker follows from whether its position is even or odd. Adding
 * or removing a single line would therefore swap the speakers of everything after it, and a blank
 * line in the middle would count as a turn. Change lines in pairs. The summary and tasks of the
 * bakery meeting repeat details from here, such as the dark green, the two afternoons and the six
 * photos.
 */
const GUTTERS = `
  Good morning, Joan. Is this a good time?
  As good as any. The bread is out, the cakes are in.
  Then let’s look at the loading side first. Is that where it came in?
  Right over the door. It ran down the frame and across the floor.
  How long did it rain that night?
  Since the afternoon. It started dripping around nine.
  I see leaves in the outlet. And look, the gutter is sagging about an inch.
  It’s been like that since winter. I thought it was supposed to be.
  No. Two of the brackets have come loose, so water collects in the middle.
  Can you just put the brackets back?
  For a month or two. The metal is worn through at the joint.
  So it’s a new gutter after all.
  On this side, yes. The street side will last for years.
  That’s the first good news this week.
  Aluminum, the same color as the door frame. Would you like that?
  If it’s the dark green, yes.
  It is. We can also put guards over it, for the leaves.
  Are they worth it? We have that one big tree.
  With that tree, they are. Otherwise, someone has to climb up every fall.
  Then add them. What does that do to the price?
  They’re already in the quote, on a separate line. Three hundred and twenty.
  Good. I’d rather pay once.
  When can we work here without getting in your way?
  Never between four and six in the morning. That’s when the flour comes.
  And in the afternoon?
  It’s quiet after two. The last van leaves at one thirty.
  Two afternoons would do. Tuesday and Wednesday of next week?
  Wednesday is market day. Tuesday and Thursday?
  Tuesday and Thursday, starting at two. I’ll write that down.
  Will you need the loading door?
  We’ll put the scaffolding next to it. You can go in and out the whole time.
  And if it rains before then?
  Tom will come by tomorrow, clear the outlet, and tie up the gutter.
  How much is that?
  Nothing. It’s part of the job.
  That’s kind of you.
  Better than having you mop the floor again.
  My insurance asked for pictures. Do you have any?
  I took six just now. You’ll have them by email this evening.
  To the office address, please, not the shop.
  To the office. Do they need a report as well?
  They said a few lines about the cause would help.
  Then I’ll write that the joint was worn through and the brackets had come loose.
  Perfect. And the water stain on the ceiling?
  Leave it until it’s dry. Painting over it now would just trap the moisture.
  How long is that?
  Three weeks, with the window open a little.
  In a bakery, the window is always open.
  Then two weeks. One more thing: the downspout at the corner.
  What’s wrong with it?
  It drains onto the sidewalk. In winter, that freezes.
  Yes, someone slipped there last year.
  We could run it into the drain. That’s another half day.
  Is that in the quote?
  Not yet. I’ll add it as an option, and you decide.
  Send it to me by Friday so I can talk to my brother.
  By Friday. He signs for the building, doesn’t he?
  He does. But he does what I say.
  Then we understand each other. Thank you, Joan.
  Thank you. Take a loaf with you.
`

/**
 * Serves two purposes: it’s the transcript of the Monday meeting, and the result of any
 * transcription that is started later. The neutral labels leave the speakers to be named by the
 * user. Because the array is shared, code that stores it has to copy the lines.
 */
export const NEW_TRANSCRIPT = createTranscriptSegments(
  ['Speaker 1', 'Speaker 2'],
  `
  Shall we begin with the Harbor Street roof?
  Yes. The shingles arrive on Tuesday.
  Then the crew can start on Wednesday, if it stays dry.
  I’ll tell Dana, and ask her to leave the gate open.
  Do we have enough flashing for the chimney?
  Not yet. I’ll order twelve pieces today.
`,
)

export const NOTES = {
  summary:
    'Work on the Harbor Street roof starts on Wednesday, the day after the shingles arrive, if it stays dry. We still need flashing for the chimney.',
  action_items: [
    { assignee: 'Speaker 2', task: 'Tell Dana and ask her to leave the gate open' },
    { assignee: 'Speaker 2', task: 'Order twelve pieces of flashing', deadline: 'today' },
  ],
  follow_up_email:
    'Hello Dana,\n\nWe’ll start on your roof on Wednesday if it stays dry. Could you leave the gate open that morning?\n\nBest regards,\nMaya',
}

/**
 * Calculates the size from the duration at 8,000 bytes per second, the reverse of what an upload
 * does: 624 seconds give 4,992,000 bytes. No file is stored for these meetings, so their audio is
 * generated when someone requests it. The path is still needed, because transcription and playback
 * are refused without one.
 */
const getMeetingRecordingFields = (fileName: string, seconds: number): Partial<Meeting> => ({
  audio_path: `meetings/${fileName}`,
  audio_original_name: fileName,
  duration_seconds: seconds,
  audio_size_bytes: seconds * 8000,
})

/**
 * Contains one meeting for each of six states: complete, transcribed, uploading, failed, draft and
 * archived. Fields that aren’t given here are left to the defaults of the meetings table, but the
 * title has to be set because it has none. The last two have no recording, so transcribing them is
 * refused until one is uploaded. Only the first two bring a transcript; the others start with an
 * empty one, which also means that they can’t be analyzed yet.
 */
export const MEETINGS: (Partial<Meeting> & { segments?: Omit<Segment, 'id'>[] })[] = [
  {
    ...getMeetingRecordingFields('bakery-visit.m4a', 624),
    title: `${bakery.name}: visit`,
    client_name: milton.company,
    attendees: [milton.name, maya.name],
    notes: 'She wants to see the dark green again before we order.',
    meeting_date: dateTimeFromNow(-3, '10:30'),
    status: 'complete',
    summary:
      'The gutter on the loading side is worn through at a joint. We’ll replace it in dark green and add leaf guards. The crew will come on Tuesday and Thursday from 2 PM, when no vans need the door. Until then, Tom will clear the outlet and tie up the gutter.',
    action_items: [
      { assignee: tom.name, task: 'Clear the outlet and tie up the gutter', deadline: 'tomorrow' },
      {
        assignee: maya.name,
        task: 'Send the six photos and the cause of the leak to the office address',
      },
      {
        assignee: maya.name,
        task: 'Add the downspout to the quote as an option',
        deadline: 'Friday',
      },
      { assignee: milton.name, task: 'Ask her brother to sign' },
    ],
    follow_up_email:
      'Dear Joan,\n\nThank you for the loaf, and for your time this morning. We’ll come on Tuesday and Thursday from 2 PM and keep the loading door clear. The photos for your insurance are attached.\n\nBest regards,\nMaya Lindqvist',
    segments: createTranscriptSegments([maya.preferred_name, milton.name.split(' ')[0]!], GUTTERS),
  },
  {
    ...getMeetingRecordingFields('monday.webm', 412),
    title: 'Monday round',
    attendees: [maya.name, tom.name, priya.name],
    meeting_date: dateTimeFromNow(-1, '07:30'),
    status: 'transcribed',
    segments: NEW_TRANSCRIPT,
  },
  {
    ...getMeetingRecordingFields('colors.m4a', 1260),
    title: `${harborStreet.name}: colors`,
    client_name: whitfield.company,
    attendees: [whitfield.name],
    meeting_date: dateTimeFromNow(-5, '11:00'),
    status: 'uploading',
  },
  {
    ...getMeetingRecordingFields('chapel.mp4', 3725),
    title: 'Handing over the chapel',
    client_name: dunmore.company,
    attendees: [dunmore.name, maya.name],
    meeting_date: dateTimeFromNow(-38, '14:00'),
    status: 'failed',
    error_message: 'We couldn’t hear anyone in this recording. Check the file and try again.',
  },
  {
    title: 'Safety training',
    attendees: [tom.name, priya.name],
    notes: 'Ropes, harness, first aid kit.',
    meeting_date: dateTimeFromNow(0, '08:00'),
    status: 'draft',
  },
  {
    title: 'Season plans',
    meeting_date: dateTimeFromNow(-210, '09:00'),
    status: 'archived',
  },
]
