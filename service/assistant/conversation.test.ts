/*
 * Holds conversations with the assistant and compares each answer with a pattern, then often
 * checks the records that the conversation has left behind. The talk helper sends its messages in
 * order, in thread 1 of one new world, so a message can depend on the records and the follow-up
 * context of those before it. It returns this world for further checks, and a second call starts
 * from the sample data again. Tests that need attached files, file contents, events or another
 * thread call createAssistantAnswer themselves. Dates in messages are computed from today, because
 * the sample data moves with the current date.
 */
import { expect, test } from 'vitest'
import { formatLocalIsoDate } from '../../src/lib/time.ts'
import { dateTimeFromNow } from '../company/dates.ts'
import { NO_SPEECH_MESSAGE } from '../company/speech.ts'
import finance from '../features/finance/attention.ts'
import { extractFileText } from '../company/extractFileText.ts'
import blogPosts from '../features/blog/posts.ts'
import calendar from '../features/calendar/calendar.ts'
import dailyTasks from '../features/daily-tasks/tasks.ts'
import designs from '../features/creatives/designs.ts'
import files from '../features/files/files.ts'
import publishingPlans from '../features/publishing/plans.ts'
import { createWorld } from '../world/world.ts'
import conversations from '../features/chat/conversations.ts'
import notifications from '../features/chat/notifications.ts'
import routines from '../features/routines/routines.ts'
import workspaces from '../features/integration-workspaces/workspaces.ts'
import memories from '../features/settings/memories.ts'
import { createAssistantAnswer } from './assistant.ts'
import { askAssistant, FREE_DAY } from './askAssistant.ts'

/** Sends messages in one conversation, and checks the answer to each of them. */
function talk(...messages: [text: string, says: RegExp][]) {
  const world = createWorld([finance])
  // The message is also passed to expect as the label of a failure, which shows where in a long
  // conversation the answer went wrong. A failed check ends the conversation, because the later
  // messages depend on this one.
  for (const [text, says] of messages) expect(askAssistant(world, text), text).toMatch(says)
  return world
}

/** A weekday on which the sample calendar has no all-day event. */
const FREE_WEEKDAY = new Date(dateTimeFromNow(6)).toLocaleDateString('en-US', { weekday: 'long' })

/**
 * Returns a date as a user would type it, for example "January 7", without a year or weekday.
 */
const formatDateFromNow = (days: number) =>
  new Date(dateTimeFromNow(days)).toLocaleDateString('en-US', { month: 'long', day: 'numeric' })

// The pattern for the list fixes its order: the chapel comes before the bakery, so "the second
// one" is the bakery. The refused translation must keep the draft and its open question, because
// the next "yes" still has to send it. That "yes" uses up the question, so another one finds
// nothing to confirm.
test('after a list, “the second one” selects a record, and further messages refer to it', () => {
  const world = talk(
    ['Which invoices are overdue?', /chapel.*\n.*bakery/i],
    ['The second one, please', /^\*\*Milton Bakery gutters: inspection/],
    ['Draft a reminder', /\$180\.00[^]+Should I send it/],
    ['make it shorter', /> Dear Milton Bakery,(?![^]*when we can expect)/],
    ['Write it in Spanish', /can’t do more than that/],
    ['yes', /sent the reminder to Milton Bakery/],
    ['yes', /^There’s nothing to confirm/],
  )
  const reasons = world
    .use(finance)
    .all()
    .filter(({ reason }) => reason === 'A reminder was sent today.')
  // One match means that the reminder was recorded for the chosen invoice, and not for the other
  // overdue one.
  expect(reasons).toHaveLength(1)
})

// Both changes are in one sentence, joined by "and". The friendly phrase must appear although a
// second change follows it.
test('a request to change a draft can contain two changes', () => {
  talk(
    ['Write a letter to Joan Milton that the gutters are ready', /> The gutters are ready/],
    ['Make it friendlier and cut the last paragraph', /I hope you’re doing well/],
  )
})

// After "Pause the second one", the answer carries the list along (see keepPreviousChoices), so
// "the first one" can still be resolved. Later, the new task becomes the record that "it" means,
// until the goal is displayed again. Without that step, "Resume it" would be about the task. "Is
// it done?" reports the paused state and leaves it for "Resume it" to change.
test('commands like “Resume it” change the record that the assistant last talked about, but questions like “Is it done?” don’t', () => {
  talk(
    ['Which goals are there?', /Twenty hours/],
    ['Pause the second one', /^“Twenty hours[^”]+”: The goal is paused/],
    ['Pause the first one', /^“Win 10[^”]+”: The goal is paused/],
    ['What has to be done today?', /^Here’s your list/],
    ['Tell me about my goal Twenty hours of harness training', /^\*\*Twenty hours/],
    ['Add a task: remove the ladder', /is on your list/],
    ['Tell me about my goal Twenty hours of harness training', /^\*\*Twenty hours/],
    ['Is it done?', /\(paused/],
    ['Resume it', /is active/],
  )
})

// The reminder is a record of its own: the second message finds it in the list of reminders,
// without referring to the supplies.
test('marking recurring supplies as received creates a reminder to reorder them', () => {
  talk(
    ['Mark the roofing nails as received', /is marked as received/],
    ['Which reminders are coming up?', /Time to reorder: Roofing nails/],
  )
})

// "Check the permits" is the phrase of a routine named "New permits". As this routine is a draft,
// it has to be activated first, and one "yes" both activates and starts it. "Storm watch" is
// started by its name without a question, and is then what "it" means.
test('routines can be started by their phrase or name, and report their findings', () => {
  talk(
    ['Check the permits, please', /is a draft[^]+Should I activate it/],
    ['yes', /^“New permits” is running/],
    ['Run storm watch', /is running/],
    ['What did it find?', /^Here’s what \*\*Storm watch\*\* found/],
  )
})

// The question about the calendar is still open when the task is added. The new command must not
// be taken as a reply to it, and "it" must then mean the task and no longer the plan. Deleting is
// only announced here, because no "yes" follows.
test('“it” in a chat message refers to the record that was just created', () => {
  talk(
    ['Make a plan for the spring campaign', /is in your plans/],
    ['Put its steps into my calendar', /Should I add this to your calendar/],
    ['Add a task for Monday: order paint', /^“order paint” is on your list/],
    ['Delete it', /“order paint” would be deleted/],
  )
})

// Both the request and the approval need their own "yes". The first confirmation must not count
// for the second action.
test('the assistant asks for confirmation before it requests or approves time off', () => {
  const world = talk(
    ['Request leave from January 5 to January 9', /from Jan 5, \d+ to Jan 9/],
    ['yes', /^Done/],
    ['Approve the request of Tom Okafor', /would be approved/],
    ['yes', /^Done/],
  )
  const { records } = world.use(workspaces).getWorkspace('zoho_people').source
  const asked = records.filter((it) => it.in === 'leave').map(({ status }) => status)
  // The records of this workspace are of several kinds, so the ones in "leave" are picked first.
  // The comparison covers their number and order, so a request that is missing or was added twice
  // would fail.
  expect(asked).toEqual(['Approved', 'Approved', 'Pending'])
})

// "Learn spanish" shares just one word with "Learn to fly the drone", which is enough for a
// suggestion but not for a change. The later messages arrive while such a question is open, and
// must be read as new requests. An update with a value gets no suggestion at all, and a folder
// can't be marked as done.
test('if a name only partly matches a record, the assistant asks before changing it', () => {
  talk(
    ['pause my goal learn spanish', /Learn to fly the drone[^]+Do you mean this one/],
    ['no', /leave it/],
    ['Put the learn spanish goal on hold', /Do you mean this one/],
    ['The copper shingles have arrived', /Do you mean this one/],
    ['update my learn spanish goal to 7', /^I couldn’t find a goal/],
    ['Mark the Google Drive folder “Photos” as done', /^I can’t/],
    ['Move the Google Drive file Price list to Photos', /^\*\*Price list.*folder “Photos”/],
  )
})

// A short message such as "tomorrow" is turned into a command if the previous answer has created
// or changed a record, which the context stores as isMade. The refused "make it shorter" must not
// lose the task, because "tomorrow" still has to move it. At the end, "tomorrow at six" answers
// the question about the time of the roof check, so it must not move the reminder that was changed
// before.
test('a message such as “tomorrow” reschedules a task that was just created, but not a record that was only displayed', () => {
  talk(
    ['Add a task: order shingles', /for today/],
    ['make it shorter', /^I can’t change “order shingles”/],
    ['tomorrow', /^“order shingles” is now due/],
    ['make it Friday', /^“order shingles” is now due/],
    ['schedule it for Monday', /^“order shingles” is now due/],
    ['Remind me to call the insurance company', /^I will/],
    ['tomorrow at ten', /^I’ve moved “call the insurance company” to .*10:00 AM/],
    ['Schedule a roof check with Dana', /When should it be/],
    ['tomorrow at six', /Roof check with Dana/],
  )
  // Displaying a task emits no change event, so isMade isn't set. The word "tomorrow" then isn't a
  // correction, and gets the answer for unknown requests.
  talk(
    ['Tell me about my task Renew the ladder inspection', /^\*\*Renew/],
    ['tomorrow', /more than a local assistant/],
  )
})

// The choice completes the command that led to the question: "the second one" moves that
// appointment to Monday, although the day isn't repeated.
test('if several appointments match, the assistant asks which one to move', () => {
  talk(
    ['Move the roof inspection to Monday', /^Which one do you mean/],
    ['the second one', /^“Roof inspection, .*” is on Monday/],
  )
  // Moving an all-day event keeps it all-day.
  talk(
    ['Move the delivery to Monday', /^“Delivery from .*” is on Monday, \w+ \d+ now/],
    ['What is on my calendar on Monday?', /Delivery from/],
  )
})

// The calendar is read after the whole conversation, so the checks below see the results of both
// the move and the cancellation.
test('when the assistant moves a recurring event, only one occurrence changes; when it cancels a visit, the booking is canceled too', () => {
  const { events, bookings } = talk(
    ['Move the safety talk to Saturday', /^“Safety talk” is on Saturday/],
    ['Cancel the roof visit with Dana Whitfield', /Should I cancel it/],
    ['Yes, cancel it', /’s canceled/],
  ).use(calendar)
  const talks = events.all().filter(({ summary }) => summary === 'Safety talk')
  // Moving one occurrence leaves two events: the weekly series, with one date in its list of
  // canceled occurrences, and a single event that doesn't repeat. The array must have exactly this
  // length and order. The canceled date depends on today, so any value is accepted.
  expect(talks).toMatchObject([
    { recurrence: { frequency: 'weekly' }, cancelled: [expect.anything()] },
    { recurrence: null, cancelled: [] },
  ])
  // The series still starts in the past, so the move hasn't shifted its first occurrence.
  expect(Date.parse(talks[0]!.start)).toBeLessThan(Date.now())
  // The visit and its booking are separate records. If only the event were canceled, the booking
  // would keep its old status.
  expect(bookings.all()).toMatchObject([{ status: 'cancelled' }])
})

// "Pause the storm watch?" is reworded to "should I Pause the storm watch?", so it gets the same
// answer as the question before it. Negations have to be recognized with and without an
// apostrophe. "Complete the Harbor Street roof" is a real command, but it matches a task with a
// different title, so the assistant asks first and the "no" keeps the task open.
test('the assistant changes nothing if a message is a question, a negation or a condition', () => {
  const world = talk(
    ['Should I pause the storm watch?', /^Here’s what I know about Storm watch/],
    ['Pause the storm watch?', /^Here’s what I know about Storm watch/],
    ['Don’t pause the storm watch', /^\*\*Storm watch/],
    ['dont pause the storm watch', /^\*\*Storm watch/],
    ['If it rains, pause the storm watch', /Storm watch/],
    ['My goal Twenty hours of harness training isn’t done yet', /\(active/],
    ['Complete the Harbor Street roof', /^This is “Call Dana about[^]+Should I check it off/],
    ['no', /leave it/],
  )
  const isWatching = world
    .use(routines)
    .getVisibleRoutines()
    .some(({ name, status }) => name === 'Storm watch' && status === 'active')
  // The answers above only show what was said. This checks that the routine is still active after
  // five messages about pausing it.
  expect(isWatching).toBe(true)
  const done = world
    .use(dailyTasks)
    .all()
    .filter(({ title, completed_at }) => title.startsWith('Call Dana') && completed_at)
  // The filter keeps tasks with a completion time, so an empty list means that the call to Dana
  // wasn't checked off.
  expect(done).toEqual([])
})

// Declining the reminder must not clear the record of the previous answer. "It" still means the
// Dunmore invoice, and the answer reports that nothing was sent.
test('“Did you send it?” refers to the record of the previous answer, not to one whose title contains “send”', () => {
  talk(
    ['Draft a reminder to Dunmore Parish', /Should I send it/],
    ['no', /leave it/],
    ['Did you send it?', /^\*\*Dunmore.*\n\n.*no reminder was sent/],
  )
})

// The event is put on a day without other appointments, so that a conflict can't change the
// answer. In "Cancel it", performCommandOnPreviousRecord replaces "it" with the title, which
// gives: Cancel “Roof check”. The usual confirmation for that command then applies.
test('in a message to the assistant, “it” refers to the record of the previous answer', () => {
  talk(
    [`Add an event: roof check on ${FREE_DAY}`, /is on your calendar/],
    ['Move it to Monday', /^“Roof check” is on Monday/],
    ['Cancel it', /Should I cancel it/],
    ['yes', /’s canceled/],
  )
  // The routine is named after what it does, without the schedule. Words after "it" are kept: "Run
  // it now" becomes: Run “Checks our low stock” now.
  talk(
    [
      'Set up a routine that checks our low stock every Monday at 8',
      /^I’ve created the routine “Checks our low stock”/,
    ],
    ['Run it now', /is running/],
    ['Pause it', /is paused/],
  )
  // The request stays the current record while its reply is drafted and sent, so "Mark it as
  // resolved" applies to the request and not to the reply.
  talk(
    ['Which requests need my attention?', /Water over the loading door/],
    ['the first one', /^\*\*Water over/],
    ['Answer that we come on Friday', /\. We come on Friday\.[^]+Should I send it/],
    ['yes', /I’ve sent/],
    ['Mark it as resolved', /is resolved/],
  )
  // The ordinal is inside a longer command here, so it has to be replaced with the title before
  // the command can be matched. The letter is addressed to the contact, Joan Milton, although the
  // quote is named after the bakery.
  talk(
    ['Which quotes are open?', /Milton Bakery gutters/],
    ['Draft a follow-up to the second one', /Dear Joan Milton[^]+to your Drafts folder/],
  )
  // "It" is ignored if the message names another record.
  talk(
    ['Which invoices are overdue?', /chapel/],
    ['the first one', /^\*\*Dunmore Hill chapel/],
    ['Draft a reminder to Milton Bakery', /\$180\.00/],
  )
})

// The first "yes" is replaced with the command that the assistant has stored as its next step.
// That command needs a choice, and the choice leads to another suggested step. The second "yes"
// only shows the amount, and the third one refunds the order. Without this sequence, a single
// "yes" could move money before the amount is known.
test('“yes” starts the step that the assistant has suggested, and isn’t taken as a topic or as a choice from a list', () => {
  talk(
    ['What needs attention in Shopify?', /return is waiting/],
    ['yes', /^Which one/],
    ['the first one', /refund Shopify order 1187/],
    ['yes', /would be \*\*\$74\.00[^]+Should I go ahead/],
    ['yes', /is refunded/],
  )
  // "Yes" says nothing about the audience, so the question is repeated. The last message answers
  // the three questions in their order, separated by commas: "Customers" is the audience, "gutters
  // before winter" the topic and "more inspections" the goal. The topic becomes the title.
  talk(
    ['Help me plan a newsletter. Ask me for the audience, topic, and goal first.', /Audience\?/],
    ['yes', /in a few words/],
    ['Customers, gutters before winter, more inspections', /^The draft “Gutters before winter”/],
  )
})

// Several of these commands arrive while a question is open. "Put this on my list: order nails" is
// rearranged to "Put order nails on my list", so that the title is just "order nails" and not the
// whole sentence. "Make a lead out of it" becomes: Make a lead out of “Water over the loading
// door”.
test('if the user replies to a question of the assistant with a new command, the command is carried out', () => {
  talk(
    ['Create a campaign for spring', /Next, set a goal/],
    ['Pause it', /^“Spring” is marked paused/],
    ['Put this on my list', /write down/],
    ['Put this on my list: order nails', /^“order nails” is on/],
    ['Which requests need my attention?', /Water over the loading door/],
    ['the first one', /^\*\*Water over/],
    ['Make a lead out of it', /^“Water over the loading door” is in your Lead Tracker/],
  )
})

// performCommandOnPreviousRecord excludes "schedule it", because the command would otherwise be
// matched as a new appointment. If the user names the calendar, the same newsletter can be added
// to it.
test('scheduling a newsletter doesn’t create an appointment', () => {
  const world = talk(
    ['Write a newsletter about snow', /^The draft “Snow”/],
    ['Schedule it for Friday', /^I can’t/],
    [`Put it in my calendar on ${FREE_DAY}`, /^“Snow” is on your calendar/],
  )
  const events = world.use(calendar).events.all()
  // Exactly one event means that the refused message has added nothing and the explicit one has
  // added a single event.
  expect(events.filter(({ summary }) => /snow/i.test(summary))).toHaveLength(1)
})

// The quote has an amount but no client. The reply "Joan Milton" must be used as the missing name,
// and not be looked up as a contact.
test('if a message is an unfinished sentence, the assistant asks for the missing details', () => {
  talk(
    ['Write a quote for $8,500', /Who is it for/],
    ['Joan Milton', /^\[Quote for Joan Milton\][^]+Fill in what it is for/],
  )
  talk(['I need a custom workflow:', /about\?/], ['a letter after each repair', /as a draft/])
})

// The placeholder is removed before the message is matched. Otherwise, the question wouldn't be at
// the start of the text.
test('a question after the “no speech” placeholder in a voice transcript is answered', () => {
  talk([`${NO_SPEECH_MESSAGE} What is on my list for today?`, /^Here’s your list/])
})

// A typed address is only the answer to the question, while a selected one arrives as a full
// sentence that repeats the request. Both must lead to the same directions.
test('the assistant gives directions from a starting point that was typed or selected', () => {
  const way = /Directions to the yard/
  talk(['How do I get to the yard?', /^Where do you want/], ['7 Mill Lane', way])
  talk(
    ['How do I get to the yard?', /^Where do you want/],
    ['Starting from 7 Mill Lane: How do I get to the yard?', way],
  )
})

// "No, thanks" must also discard the open question. Otherwise, the "yes" after it would still send
// the reminder. Paying an invoice is refused outright, without offering a confirmation.
test('actions that the user declines aren’t performed', () => {
  const world = talk(
    ['Draft a reminder for an overdue invoice', /^Which one do you mean/],
    ['the first one', /Should I send it/],
    ['No, thanks', /leave it as it is/],
    ['yes', /^There’s nothing to confirm/],
    ['Pay invoice 2032', /^I can’t do that from here/],
  )
  // The original reason is still there, so declining hasn't recorded a reminder for this invoice.
  expect(world.use(finance).all()[0]?.reason).toContain('no reminder was sent')
})

// The move is still waiting for a confirmation when the comment is requested. The new question
// replaces it, so "yes" adds the comment and doesn't move the card.
test('a record of an external service only changes after a confirmation', () => {
  const world = talk(
    ['Move the Trello card “Return the scaffold” to the next stage', /would move to “Next”/],
    ['Add this comment to the Trello card “Return the scaffold”: rent ends on Friday', /Should I/],
    ['yes', /^Done/],
  )
  const { records } = world.use(workspaces).getWorkspace('trello').source
  const card = records.find(({ name }) => name === 'Return the scaffold')
  // The status isn't "Next", so the unconfirmed move wasn't carried out along with the comment.
  expect(card).toMatchObject({
    status: 'Done',
    details: { comments: [{ text: 'rent ends on Friday' }] },
  })
})

// The first message contains a question and a command, and the command must not be lost. Each
// "yes", "No" or "go ahead" belongs to the question directly before it, so declining to publish
// has no effect on the approval or on the file that is saved next.
test('content is only approved, published or saved after a confirmation', () => {
  const world = talk(
    [
      'Which issues are waiting for approval? Approve “Ice dams, and how to stop them”',
      /Should I approve/,
    ],
    ['yes', /is approved/],
    ['Publish “Where roofers learn their trade” on our blog', /would be published[^]+Should I/],
    ['No', /leave it/],
    ['Save crew-plan.csv to my Google Drive', /Should I/],
    ['go ahead', /^Done/],
    ['Improve the contrast and text fit of our design “Spring roof check”', /Should I/],
    ['yes', /saved as version 5/],
  )
  const issues = world
    .use(publishingPlans)
    .all()
    .flatMap(({ occurrences }) => occurrences)
  // An approved issue gets the status "scheduled", while the blog post below keeps "approved"
  // because its publication was declined.
  expect(issues.find(({ topic }) => /^Ice dams, /.test(topic))?.status).toBe('scheduled')
  const taught = world
    .use(blogPosts)
    .all()
    .find(({ topic }) => /learn their trade/.test(topic))
  expect(taught?.status).toBe('approved')
  const { records } = world.use(workspaces).getWorkspace('google_drive').source
  // The length also rules out a second copy of the file.
  expect(records.filter(({ name }) => name === 'crew-plan.csv')).toHaveLength(1)
})

// The reply about the flyer contains everything that is needed, so the design is created without
// another question. In the newsletter request, the audience is already known and only the goal is
// asked for. The answer to that becomes the title, and the audience is kept.
test('if the assistant asks for details, it creates the design or newsletter from the user’s answers', () => {
  const world = talk(
    [
      'Help me plan a design for my business. Ask what I need to make and who it is for.',
      /^I have a few questions/,
    ],
    ['A flyer for house painting, 10% off in March, call 555 010 7777', /in Creatives/],
    ['Draft a newsletter for Neighbors. Ask me for the goal before creating anything.', /Goal\?/],
    ['book a spring roof check', /draft “Book a spring roof check” for Neighbors/],
  )
  const [flyer] = world.use(designs).all()
  expect(flyer?.document).toMatchObject({ width: 816, height: 1056 })
  // Only text elements have a text, so the others are mapped to an empty list and drop out.
  const texts = flyer?.document.elements.flatMap((it) => (it.type === 'text' ? [it.text] : []))
  // The description is split at its first comma. The rest stays together as one text, including
  // its second comma and the phone number.
  expect(texts).toContain('10% off in March, call 555 010 7777')
})

// Here, the flyer is the first message of the conversation, so it must be recognized without a
// preceding question. The title is the subject without the words "A flyer for".
test('the assistant creates a flyer from a single message, without asking for more details', () => {
  talk(['A flyer for house painting, 10% off in March', /^“House painting” is in Creatives/])
})

test('posts that are planned for a month are scheduled in that month', () => {
  const now = new Date()
  // In December, the month index 12 rolls over to January of the next year. The first day is used
  // because adding a month to a date such as January 31 could skip February.
  const next = new Date(now.getFullYear(), now.getMonth() + 1, 1)
  const month = next.toLocaleDateString('en-US', { month: 'long' })
  const world = talk([`Plan four posts for ${month}`, /^I’ve planned these posts/])
  const planned = world
    .use(blogPosts)
    .all()
    .filter(({ keywords }) => keywords === month)
  // The posts are picked by their keywords, which contain the name of the month. Dates are cut to
  // year and month, for example "2031-01", so the days may vary. The expected array also requires
  // exactly four posts.
  expect(planned.map(({ scheduled_date: day }) => day.slice(0, 7))).toEqual(
    Array(4).fill(formatLocalIsoDate(next).slice(0, 7)),
  )
})

test('the assistant can read files, and create files in the formats of office programs', async () => {
  const world = createWorld([])
  const rest = { threadId: 1, navigationToken: '', quickAction: '', files: [], missingFiles: [] }
  const say = async (text: string) => {
    const answer = createAssistantAnswer({ world, text, ...rest })
    // Reading a file is asynchronous, so such an answer has a read function that returns the final
    // text. Its result overrides the first text. For answers without read, undefined is spread,
    // which adds nothing.
    return { ...answer, ...(await answer.read?.()) }.text
  }
  expect(await say('What is in crew-plan.csv?')).toContain('| Tuesday | Harbor Street |')
  expect(await say('What does insurance-2026.txt say about gutters?')).toMatch(/“Policy 4417/)
  expect(await say('Read insurance-2026.txt in Spanish')).toMatch(/I can only show you its text\.$/)
  const content = new File(['Valid until May.\nTotal: $900.'], 'roof.txt')
  const attached = [world.use(files).add({ content, origin: 'uploads' })]
  // The question about the file must not refer to this task.
  createAssistantAnswer({ world, text: 'Add a task: order files', ...rest })
  // The attached files come after the shared fields, so they replace the empty list in them.
  const asked = createAssistantAnswer({
    world,
    text: 'What is in this file?',
    ...rest,
    files: attached,
  })
  expect((await asked.read?.())?.text).toMatch(/roof\.txt[^]+Total: \$900\.$/)
  const first = createAssistantAnswer({
    world,
    text: 'How much does it cost?',
    ...rest,
    files: attached,
  })
  expect((await first.read?.())?.text).toContain('says: “Total: $900.”')
  // Nothing is attached to this message. The question is answered from the file that the follow-up
  // context has kept from the previous turn.
  expect(await say('How long is it valid?')).toContain('says: “Valid until May.”')
  expect(await say('Create a spreadsheet about Harbor Street')).toContain('harbor-street.xlsx')
  // The created file is the last one in the list. It's read back as text, to check the contents of
  // the spreadsheet and not just its name.
  const [made] = world.use(files).all().slice(-1)
  expect(await extractFileText(made!.content)).toMatch(/^Name,State[^]+Harbor Street roof/)
  expect(await say('Make an Excel file of our expenses')).toMatch(/^Here it is/)
  const table = await extractFileText(world.use(files).all().at(-1)!.content)
  expect(table).toMatch(/^Name,State,Day,Amount,At,Category,For\n/)
  // The header counts as a line, so this requires at least 30 expenses.
  expect(table.trim().split('\n').length).toBeGreaterThan(30)
  expect(await say('Make a PDF price list: roof 540, gutter 12.50')).toMatch(/it’s an outline/)
  expect(await say('Pack the files from this week into a ZIP file')).toContain('files.zip')
})

// The first message names the wrong season, so no note is offered although it's also about
// ladders. The second one matches in spite of its different wording, and the note is quoted before
// the user confirms.
test('the assistant only forgets a fact after a confirmation', () => {
  const world = talk(
    ['Forget that every ladder is inspected in the fall', /any notes about/],
    ['Forget that ladders are inspected in spring', /^Here’s what I have.*\n\n> Every ladder/],
    ['go ahead', /forgotten/],
  )
  const left = world.use(memories).all()
  expect(left.filter(({ memory_value }) => /ladder/i.test(memory_value))).toEqual([])
})

test('messages that the assistant sends to a colleague address them as “you”, and the assistant replies in that conversation only if it is mentioned by name', () => {
  talk(
    ['Ask Tom whether he can come at seven', /“Could you tell us whether you can come at seven\?”/],
    ['Ask Tom to call Joan and tell her that we come', /“Could you call Joan and tell her that/],
  )
  const world = talk(['@Tom can you bring the ladder?', /“Can you bring the ladder\?”/])
  const { threads, getMessages, getSampleThread } = world.use(conversations)
  const [sent] = threads.all()
  expect(sent).toMatchObject({ title: 'Message to Tom', readers: [12] })
  // The single entry shows that the assistant hasn't added a reply of its own to the new
  // conversation. If there were no thread, the id 0 would make this check fail instead of causing
  // a type error.
  expect(getMessages(sent?.id ?? 0)).toMatchObject([{ message: 'Can you bring the ladder?' }])

  // The sample notifications contain a message from Tom that needs an answer.
  world.use(notifications)
  const threadId = getSampleThread('Message from Tom').id
  const turn = { navigationToken: '', quickAction: '', files: [], missingFiles: [] }
  const say = (text: string) => createAssistantAnswer({ world, text, threadId, ...turn })
  // The message is meant for Tom, so the answer is empty and marked as a message between people.
  // The same goes for the question after it. A message that starts with the assistant's name is
  // handled as a command, after the name is removed.
  expect(say('Yes, at half past six.')).toMatchObject({ text: '', json: { human_message: true } })
  expect(say('Which gate?').text).toBe('')
  expect(say('Quorvin, open my tasks').events).toHaveLength(1)
})

// These messages need no earlier conversation. In the expenses, a comma before three digits
// separates thousands, and one before two digits is a decimal sign: "$1,084" is $1,084.00, but
// "12,50" is $12.50. The continued request is joined to "Which invoices are overdue Only Milton
// Bakery" before it's answered. "constructor" is a property that objects inherit, so it must not
// be found among the demo commands.
test.each([
  ['Show the Stripe payments', /^Stripe isn’t connected/],
  ['Which invoices are due yesterday?', /^There are no invoices and payments for that time/],
  ['Which invoices has Quarry Farm?', /^I couldn’t find anything about “Quarry Farm” there/],
  ['What do we know about Milton Bakery?', /inspection/],
  ['Draft a reminder about the Square payments', /^No one owes you/],
  ['Write a reminder to Joan Milton about the open invoice', /\$180\.00[^]+Should I send it/],
  ['Draft a reminder to Dunmore Parish', /\$8,960\.00[^]+Should I send it/],
  ['What is our profit this month, compared with last month?', /\| This month .*\n\| Last month /],
  ['Which PayPal payments failed this month?', /card was declined/],
  ['What did we sell this week?', /4 orders[^]+don’t have dates/],
  ['Build a simple roof area calculator', /roof-area-calculator\.html/],
  ['Build a small calculator for roof areas', /calculator-for-roof-areas\.html/],
  ['Set up a routine that checks our low stock every Monday at 8', /run automatically/],
  ['What is in Material order for Harbor Street?', /^Here’s \[Material order/],
  ['Review the export of my leads to JobNimbus', /^I can send 8 of 9[^]+Should I send them/],
  ['What was committed to the website?', /^GitHub isn’t connected/],
  [
    'Continue my unfinished request using the added detail.\n\nOriginal request:\nWhich invoices are overdue?\n\nAdded detail:\nOnly Milton Bakery',
    /^\*\*Milton Bakery gutters/,
  ],
  [
    'Read my saved Google Drive workspace using scope files. Summarize what needs attention.',
    /^There are 8 Google Drive files/,
  ],
  [`What is on my calendar on ${formatDateFromNow(4)}?`, /Harbor Street roof/],
  [`Am I free on ${formatDateFromNow(4)}?`, /^You don’t have a free half hour/],
  ['Cancel my appointments tomorrow', /oak lane[^]+parish hall[^]+Should I cancel all of them\?$/i],
  ['How do I connect my email accounts?', /Connect a mailbox/],
  ['What happens if I delete a project?', /^There are \d projects/],
  [
    'Which estimates are still open and what should I do first this week?',
    /^There are 3 open quotes[^]+The first task on your list is/,
  ],
  ['Is Priya free on Monday?', /^Here’s what I know about Priya/],
  ['Buy 10 boxes of nails and 3 rolls of underlay', /“Nails”.*: 10 boxes[^]*“Underlay”.*: 3 rolls/],
  [
    'Send Joan Milton an email that we come on Friday',
    /^Here’s a draft to Joan Milton .*\n[^]*> We come on Friday\./,
  ],
  [
    'I spent $1,084 on slate, 12,50 on coffee and 9$ for tape',
    /^\$1,084\.00 for “Slate”[^]*\n\$12\.50 for “Coffee”[^]*\n\$9\.00 for “Tape”/,
  ],
  [`Schedule a roof check on ${FREE_DAY} 5-6pm`, /^“Roof check” is on.* 5:00 PM to 6:00 PM/],
  ['Did Joan pay?', /^\*\*Milton Bakery gutters: inspection/],
  ['Which issues wait for approval?', /^There are 2 waiting issues/],
  ['Add a reminder: call Dana tomorrow at ten', /10:00 AM: “Call Dana”/],
  ['Put this on my list: order nails', /^“order nails” is on/],
  ['Has the drip edge arrived?', /on order/],
  [`Add an event: roof check on ${FREE_DAY}`, /is on your calendar/],
  ['Get a share link for “Material order for Harbor Street”', /^Anyone who signs in/],
  ['Read “Skylights that stay dry”', /Roof advice on Fridays/],
  ['The clause says “we quote no prices by phone”. Is that usual?', /more than a local assistant/],
  ['Add a card to the list Doing on the Trello board Crew: nails', /^I can add this .*Nails/],
  [
    'What would you tell a customer about our warranty?',
    /^\*\*How long is a new roof under warranty/,
  ],
  ['Who works here?', /^At Brightwater Roofing:/],
  ['Add tasks: buy tape and buy glue', /- buy tape\n- buy glue$/],
  ['Add a customer: Helga Brandt, 555 0188', /^Helga Brandt is in your contacts/],
  ['Write a letter to Joan Milton that the gutters are ready', /\n> The gutters are ready\./],
  ['Add this receipt to my expenses', /Expense Tracker.*Receipts/],
  ['constructor', /more than a local assistant/],
  ['Move my unfinished tasks to tomorrow', /tasks? to tomorrow/],
  [`Add a crew meeting every ${FREE_WEEKDAY} at 7 a.m.`, /^“Crew meeting” is on your calendar/],
  ['Let Dana know we can start Monday', /> We can start Monday\./],
  ['Email everyone at Milton Bakery about our holidays', /Ben Milton .* and Joan Milton /],
  ['Which streets should we send a gutter mailer to?', /\*\*Roof inspections in \d{5}/],
])('“%s” gets a suitable answer', (text, says) => {
  // Each case gets its own world, so the cases can't affect each other. Where the answer ends with
  // a question, no reply follows, and the action isn't carried out.
  talk([text, says])
})
