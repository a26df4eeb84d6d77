/*
 * Gives the assistant three topics about email newsletters: the newsletters themselves, the
 * audiences and the templates. Their entries are read from the draft store and the mailing service
 * at the time of asking, so nothing is kept here. A newsletter goes through fixed steps: `make`
 * stores a draft with a bracketed gap, the text act fills the gap while the draft is in review,
 * and the approve act refuses as long as a gap is left. Approval and sending are separate, because
 * sending waits for a yes in a later turn and then removes the draft.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { askForDetails, addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import type { World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import teamAccess from '../publishing/access.ts'
import audiences from '../publishing/audiences.ts'
import newsletterDrafts from './drafts.ts'
import type { Block } from './email.ts'
import mailingService from './mailing.ts'
import newsletterTemplates from './templates.ts'

/**
 * Spread into the three topics below, so that they share one panel and one check of the
 * connection. `missing` returns null when nothing is missing, and otherwise the sentence that says
 * what is.
 */
const service: Pick<Topic, 'from' | 'panel' | 'missing'> = {
  from: ['Mailchimp'],
  panel: 'newsletters',
  missing: (world) =>
    world.use(integrations).isConnected('mailchimp') ? null : 'Mailchimp isn’t connected.',
}

/**
 * The entries mix stored drafts with Mailchimp’s campaigns, but the acts look an id up among the
 * drafts only. They return null when they find none that they can work with.
 */
export const NEWSLETTERS: Topic = {
  ...service,
  called: 'newsletters',
  pattern:
    /\b(?:newsletters?|(?:last|next) issue|mailings?|link (?:was pressed|got)|provider drafts?|mailchimp (?:draft )?campaigns?)\b/i,
  states: ['draft', 'scheduled', 'sent'],
  entries: (world) => [...getNewsletterDraftEntries(world), ...getMailchimpNewsletters(world)],
  make(turn, words, { sentence, details = '' }) {
    const { world } = turn
    // An audience named in the words or the sentence wins over the first one in the list. If there
    // are no audiences, `customers` is undefined and the draft is stored with a `list_id` of null.
    const lists = world.use(audiences).all()
    const customers =
      lists.find(({ name }) => containsWords(`${words} ${sentence}`, name)) ?? lists[0]
    // Takes the audience’s name off the front of the subject: for an audience called “Customers”,
    // “Customers: spring offers” leaves “spring offers” to be capitalized.
    const subject = capitalize(words.replace(`${customers?.name}: `, ''))
    // The subject continues a sentence here, so its first letter goes back to lower case: “Roof
    // checks” gives “What is new about roof checks”. A question can’t be built in like that and
    // gets its own wording.
    const point = subject.endsWith('?')
      ? 'Your answer to that'
      : `What is new about ${subject.replace(/^./, (it) => it.toLowerCase())}`
    // The square brackets are what the approve act searches for, so they must stay around the part
    // that the user has to write. The blank line between the two parts later makes them separate
    // blocks.
    const text = [
      `[${point}, in two sentences${details && details !== words ? `. You said: ${details}` : ''}]`,
      'Questions? Reply to this email, and we’ll call you back.',
    ].join('\n\n')
    // The subject is also the first block, marked as a heading so that replacing the text later
    // leaves it in place.
    const { id } = world.use(newsletterDrafts).add({
      subject,
      list_id: customers?.id ?? null,
      blocks: [{ kind: 'text', text: subject, isHeading: true }, ...splitIntoParagraphBlocks(text)],
    })
    // The follow-up gets the paragraphs without the heading. They are also all that `keep`
    // replaces, so the subject isn’t repeated in the body when a shorter text is saved.
    return {
      steps: ['Writing the newsletter…'],
      text: `The draft “${subject}” for ${customers?.name ?? 'your readers'} is in Newsletters. Fill in the parts in brackets. Nothing is sent until you approve it.`,
      events: [
        createOpenPanelEvent(turn, 'newsletters'),
        createResourceChangedEvent('newsletters', id),
      ],
      next: { draft: getNewsletterDraftForFollowUp(id, text) },
    }
  },
  acts: [
    {
      pattern: /\b(?:change|replace|rewrite|set) (?:the |its )?(?:text|words)\b/i,
      // The state of the draft is checked before the permission. An approved draft gives null
      // here, so its text can’t be changed with this act.
      answer(turn, { id, title }) {
        if (!findNewsletterDraftInReview(turn, id)) return null
        if (!canEditNewsletters(turn)) return NO_ACCESS
        // Used for a text in the same message and for one that arrives in the next turn. The turn
        // is a parameter so that the change and the events belong to the message that brought the
        // text.
        const replaceTextAndAnswer = (nextTurn: Turn, text: string): Answer => {
          replaceNewsletterDraftText(nextTurn, id, text)
          return {
            text: `I’ve updated the text of “${title}”. Say “approve it” when it’s ready.`,
            events: [
              createOpenPanelEvent(nextTurn, 'newsletters'),
              createResourceChangedEvent('newsletters', Number(id)),
            ],
            next: { draft: getNewsletterDraftForFollowUp(id, text) },
          }
        }
        // Captures what follows the first colon or “ to ” after “text” or “words”, line breaks
        // included. “Change the text to: Hello” gives “Hello”. “Change the text” gives nothing, so
        // the assistant asks, and the whole next message becomes the text.
        const [, text] = /\b(?:text|words)\b[^:]*?(?::| to )\s*([^]+)/i.exec(turn.text) ?? []
        return text
          ? replaceTextAndAnswer(turn, text)
          : askForDetails(['what should it say'], (nextTurn) =>
              replaceTextAndAnswer(nextTurn, nextTurn.text),
            )
      },
    },
    {
      pattern: /\b(?:approve|send)\b/i,
      // Doesn’t require the status 'review', so a draft that was approved earlier but not sent can
      // come back here and get the question about sending again.
      answer(turn, { id, title }) {
        const { world } = turn
        const draft = world.use(newsletterDrafts).find(id)
        if (!draft) return null
        if (!canEditNewsletters(turn)) return NO_ACCESS
        // Finds the first pair of square brackets with something in it, in headings as well as
        // paragraphs. Brackets that the user typed count as a gap, too.
        const [gap] = /\[[^\]]+\]/.exec(getTextOfBlocks(draft.blocks)) ?? []
        if (gap)
          return {
            text: `“${title}” still has a blank to fill in: “${gap}” Say “change the text to: …” to fill it in.`,
          }
        // Approval is saved before the question is asked, so the draft stays approved if the
        // callback below never runs.
        world.use(newsletterDrafts).change(draft.id, { status: 'approved' })
        const buildNewsletterDraftEvents = () => [
          createOpenPanelEvent(turn, 'newsletters'),
          createResourceChangedEvent('newsletters', draft.id),
        ]
        // A draft without a known audience can be approved, but there is nobody to send it to, so
        // the answer ends without a question.
        const audience = world.use(audiences).find(draft.list_id)
        if (!audience)
          return {
            text: `“${title}” is approved. It doesn’t have an audience yet.`,
            events: buildNewsletterDraftEvents(),
          }
        const to = `${audience.name}, ${formatCountWithNoun(audience.member_count, 'subscriber')}`
        return addYesNoQuestion(
          {
            text: `“${title}” is approved but hasn’t been sent yet.`,
            events: buildNewsletterDraftEvents(),
          },
          `Should I send it to ${to}?`,
          (nextTurn) => {
            // Uses the audience that was looked up for the question, so the newsletter goes to the
            // list the user said yes to. Sending comes before removing: if it throws, the draft is
            // still there.
            nextTurn.world.use(mailingService).send(title, audience)
            nextTurn.world.use(newsletterDrafts).remove(draft.id)
            return {
              text: `“${title}” has been sent to ${to}.`,
              events: buildNewsletterDraftEvents(),
            }
          },
        )
      },
    },
  ],
}

/**
 * Any permission other than 'work' is refused. The topic above can use this constant although it
 * is defined later, because the acts run only after the module has loaded.
 */
const canEditNewsletters = ({ world }: Turn) =>
  world.use(teamAccess).getPermission('newsletters') === 'work'
const NO_ACCESS: Answer = { text: 'Ask an administrator for Work access to make changes.' }

/**
 * Returns undefined both for an unknown id and for a draft with another status, so callers need
 * just one check.
 */
const findNewsletterDraftInReview = ({ world }: Turn, id: Entry['id']) => {
  const draft = world.use(newsletterDrafts).find(id)
  return draft?.status === 'review' ? draft : undefined
}

/**
 * Returns the follow-up context with which the next message can change a newsletter draft: "make it
 * shorter" then changes the saved draft, and not only the text in the conversation.
 */
const getNewsletterDraftForFollowUp = (id: Entry['id'], text: string) => ({
  text,
  keep: (turn: Turn, shorter: string) => replaceNewsletterDraftText(turn, id, shorter),
})

/**
 * A line that holds only spaces also separates paragraphs, while a single line break stays inside
 * its block: “A\nB\n\nC” gives the blocks “A\nB” and “C”. An empty text gives one empty block.
 */
const splitIntoParagraphBlocks = (text: string): Block[] =>
  text.split(/\n\s*\n/).map((paragraph) => ({ kind: 'text', text: paragraph.trim() }))

/** Replaces the text of a newsletter draft. The draft's headings and images are kept. */
function replaceNewsletterDraftText(turn: Turn, id: Entry['id'], text: string): void {
  // Looked up again because a follow-up can come after the draft was approved or removed. In that
  // case nothing is changed.
  const draft = findNewsletterDraftInReview(turn, id)
  if (!draft) return
  const old = draft.blocks.filter((block) => block.kind === 'text' && !block.isHeading)
  // The new paragraphs take the place of the first old one, and the other old ones are dropped. A
  // heading, “A”, an image and “B”, replaced with “X” and “Y”, become the heading, “X”, “Y” and
  // the image. Blocks are compared by identity, so equal texts don’t get mixed up.
  const blocks = draft.blocks.flatMap((block) => {
    if (block === old[0]) return splitIntoParagraphBlocks(text)
    return old.includes(block) ? [] : block
  })
  // With no old paragraph there is no place to put the text, so it goes after the blocks that were
  // kept.
  turn.world.use(newsletterDrafts).change(draft.id, {
    blocks: old.length > 0 ? blocks : [...blocks, ...splitIntoParagraphBlocks(text)],
  })
}

/**
 * Skips blocks without text, such as images. The blank line between texts is the same separator at
 * which `splitIntoParagraphBlocks` divides them.
 */
const getTextOfBlocks = (blocks: readonly Block[]) =>
  blocks.flatMap((block) => (block.kind === 'text' ? [block.text] : [])).join('\n\n')

/**
 * The patterns overlap: “newsletter template” matches the first and the third topic, and “mailing
 * list” the first and the second. Check the others when you change one.
 */
export const topics: readonly Topic[] = [
  NEWSLETTERS,
  {
    ...service,
    called: 'audiences',
    pattern: /\b(?:audiences?|subscribers?|mailing lists?)\b/i,
    entries: (world) =>
      world
        .use(audiences)
        .all()
        .map(({ id, name, member_count, unsubscribe_count, campaign_count }) => ({
          id,
          title: name,
          is: ['Mailchimp'],
          facts: {
            Subscribers: formatCountWithNoun(member_count, 'subscriber'),
            Unsubscribed: `${unsubscribe_count} unsubscribed`,
            Newsletters: formatCountWithNoun(campaign_count, 'newsletter'),
          },
        })),
  },
  {
    ...service,
    called: 'email templates',
    pattern: /\b(?:mailchimp|email|newsletter) templates?\b/i,
    // Templates come from two sources, told apart by the first word in `is`. The mailing service’s
    // templates get their advice by name: without “large picture” in it, a template is described
    // as one for a single occasion.
    entries: (world) => [
      ...world
        .use(mailingService)
        .getOverview()
        .templates.map(({ id, name, active, date_edited }) => ({
          id,
          title: name,
          is: ['Mailchimp', active ? 'active' : 'inactive'],
          changed: date_edited,
          text: /large picture/i.test(name)
            ? 'Best for one story with one good photo, such as a finished roof. For several short items, choose a simpler template.'
            : 'Best for a single occasion each year. It would look out of place for anything else.',
        })),
      ...world
        .use(newsletterTemplates)
        .all()
        .map(({ id, name }) => ({
          id,
          title: name,
          is: ['Quorvin'],
          text: 'It was made from a page in your studio. You can choose it under Templates.',
        })),
    ],
  },
]

/**
 * Any status other than 'review' is worded as approved, so a new status would need its own
 * sentence here.
 */
const getNewsletterDraftEntries = (world: World): Entry[] =>
  world
    .use(newsletterDrafts)
    .all()
    .map(({ id, subject, status, list_id, blocks }) => ({
      id,
      title: subject,
      is: ['draft', status],
      needs:
        status === 'review'
          ? 'It’s waiting for your review and approval.'
          : 'It’s approved but hasn’t been sent yet.',
      facts: { To: world.use(audiences).find(list_id)?.name ?? 'no one yet' },
      text: getTextOfBlocks(blocks),
    }))

/**
 * Translates Mailchimp’s words into those in the topic’s `states`. A status that isn’t listed,
 * such as 'sent', is used unchanged.
 */
const STATES: Record<string, string> = { save: 'draft', schedule: 'scheduled' }

function getMailchimpNewsletters(world: World): Entry[] {
  const { campaigns, reports } = world.use(mailingService).getOverview()
  return campaigns.map((issue) => {
    const { id, title, status, subject_line: subject, send_time, create_time } = issue
    // A campaign without a report gets no figures and no advice.
    const report = reports.find((it) => it.id === id)
    // Shown only for campaigns with the status 'save', where a missing subject has to be dealt
    // with before a time is chosen.
    const next = subject ? 'Review it, then choose a time.' : 'It doesn’t have a subject yet.'
    return {
      id,
      title: title ?? 'Untitled newsletter',
      is: [STATES[status] ?? status, 'Mailchimp'],
      on: send_time ?? create_time,
      needs: status === 'save' ? `It hasn’t been sent yet. ${next}` : null,
      facts: {
        To: issue.list_name,
        Opened: report?.open_rate && `${report.open_rate}% opened it`,
        Clicked: report?.click_rate && `${report.click_rate}% clicked a link`,
        Unsubscribed: report?.unsubscribed && `${report.unsubscribed} unsubscribed`,
      },
      text: issue.preview_text ?? null,
      next: report?.open_rate ? getNewsletterAdvice(report.open_rate, report.click_rate) : null,
    }
  })
}

/**
 * Returns advice based on the percentages of readers who opened the newsletter and who clicked a
 * link. One click for every ten opens is a good result.
 */
function getNewsletterAdvice(openRate: number, clickRate = 0): string {
  // An open rate of exactly 40 already counts as good.
  const subject =
    openRate < 40
      ? 'Few people opened it. Try a shorter subject that says what’s in it for them.'
      : 'The subject line worked well. Many people opened it.'
  // At an open rate of 45 the limit is 4.5: a click rate of 4 adds the advice about links, and 4.5
  // doesn’t. A click rate that is left out counts as 0 and adds it, too.
  return clickRate < openRate / 10
    ? `${subject} Few of them clicked a link. Put one button near the top and remove the other links.`
    : subject
}
