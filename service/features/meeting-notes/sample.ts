import { CUSTOMERS, JOBS, PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { Meeting, Segment } from './meetings.ts'

const [maya, tom, priya] = PEOPLE
const [whitfield, milton, dunmore] = CUSTOMERS
const [harborStreet, bakery] = JOBS

/** Creates the transcript of a sample meeting from lines of text. The two speakers take turns. */
const createTranscriptSegments = (
  speakers: [string, string],
  transcript: string,
): Omit<Segment, 'id'>[] => {
  let seconds = 0
  return transcript
    .trim()
    .split('\n')
    .map((text, index) => {
      const timestamp_start = seconds
      seconds += 4 + text.length / 14
      return { speaker_label: speakers[index % 2]!, timestamp_start, text: text.trim() }
    })
}

const GUTTERS = `
  Good morning, Joan. Is this a good time?
  As good as any. The bread is out, the cakes are in.
  Then let’s look at the loading side first. Is that where it came in?
  Right over the door. It ran down the frame and over the floor.
  How long did it rain that night?
  Since the afternoon. It began to drip around nine.
  I see leaves in the outlet. And the gutter hangs, look, about an inch.
  It has done that since the winter. I thought it was made that way.
  No. Two of the brackets have come loose, so the water stands in the middle.
  Can you just put the brackets back?
  For a month or two. The metal is worn through at the joint.
  So it’s a new gutter after all.
  On this side, yes. The street side is still good for years.
  That is the first good news this week.
  Aluminum, the same color as the door frame. Would you like that?
  If it’s the dark green, yes.
  It is. We can also put guards over it, for the leaves.
  Are they worth it? We have that one big tree.
  With the tree they are. Otherwise somebody has to climb up every fall.
  Then put them in. What does it do to the price?
  They are in the quote already, as a separate line: three hundred and twenty.
  Good. I’d rather pay once.
  When can we work here without standing in your way?
  Never between four and six in the morning. That’s when the flour comes.
  And in the afternoon?
  From two o’clock on it’s quiet. The last van leaves at half past one.
  Two afternoons would do. Tuesday and Wednesday of next week?
  Wednesday is the market. Tuesday and Thursday?
  Tuesday and Thursday, from two o’clock. I’ll write that down.
  Will you need the loading door?
  We’ll put the scaffold beside it. You can go in and out all the time.
  And if it rains until then?
  Tom comes by tomorrow, clears the outlet and ties the gutter up.
  What does that cost?
  Nothing. It belongs to the job.
  That’s kind of you.
  It would be worse to have you mop the floor again.
  My insurance asked for pictures. Do you have any?
  I took six just now. You’ll have them by email this evening.
  To the office address, please, not to the shop.
  To the office. Do they need a report as well?
  They said a few lines about the cause would help.
  Then I’ll write that the joint was worn through and the brackets had come loose.
  Perfect. And the water stain on the ceiling?
  Leave it until it’s dry. Painting over it now would only lock the damp in.
  How long is that?
  Three weeks, with the window open a little.
  In a bakery the window is always open.
  Then two weeks. One more thing: the downspout at the corner.
  What’s wrong with it?
  It ends on the sidewalk. In winter that freezes.
  Somebody slipped there last year, yes.
  We could lead it into the drain. That’s half a day more.
  Is that in the quote?
  Not yet. I’ll add it as an option, and you decide.
  Send it to me by Friday, then I can talk to my brother.
  By Friday. He signs for the building, doesn’t he?
  He does. But he does what I say.
  Then we understand each other. Thank you, Joan.
  Thank you. Take a loaf with you.
`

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
    'The Harbor Street roof begins on Wednesday, the day after the shingles arrive, if it stays dry. Flashing for the chimney is still missing.',
  action_items: [
    { assignee: 'Speaker 2', task: 'Tell Dana and ask her to leave the gate open' },
    { assignee: 'Speaker 2', task: 'Order twelve pieces of flashing', deadline: 'today' },
  ],
  follow_up_email:
    'Hello Dana,\n\nwe will start on your roof on Wednesday if it stays dry. Could you leave the gate open that morning?\n\nBest regards\nMaya',
}

const getMeetingRecordingFields = (fileName: string, seconds: number): Partial<Meeting> => ({
  audio_path: `meetings/${fileName}`,
  audio_original_name: fileName,
  duration_seconds: seconds,
  audio_size_bytes: seconds * 8000,
})

export const MEETINGS: (Partial<Meeting> & { segments?: Omit<Segment, 'id'>[] })[] = [
  {
    ...getMeetingRecordingFields('bakery-visit.m4a', 624),
    title: `${bakery.name}: visit`,
    client_name: milton.company,
    attendees: [milton.name, maya.name],
    notes: 'She wants to see the dark green once more before we order.',
    meeting_date: dateTimeFromNow(-3, '10:30'),
    status: 'complete',
    summary:
      'The gutter on the loading side is worn through at a joint and gets replaced, in dark green and with leaf guards. The crew comes on Tuesday and Thursday from 2 PM, when no van needs the door. Until then Tom clears the outlet and ties the gutter up.',
    action_items: [
      { assignee: tom.name, task: 'Clear the outlet and tie the gutter up', deadline: 'tomorrow' },
      { assignee: maya.name, task: 'Send the six pictures and the cause to the office address' },
      {
        assignee: maya.name,
        task: 'Add the downspout to the quote as an option',
        deadline: 'Friday',
      },
      { assignee: milton.name, task: 'Ask her brother to sign' },
    ],
    follow_up_email:
      'Dear Joan,\n\nthank you for the loaf, and for your time this morning. We will come on Tuesday and Thursday from 2 PM; the loading door stays free. The pictures for your insurance are attached.\n\nBest regards\nMaya Lindqvist',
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
    error_message: 'There are no voices in this recording. Check the file and try again.',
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
