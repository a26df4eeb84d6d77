/*
 * Gives the assistant a table of email requests, where each entry pairs a sentence pattern with an
 * `answer` that builds the reply. Some answers change state through services taken from `world`,
 * such as starting a review run or adding a watch; others read `SAMPLE_EMAILS` or hand recipients,
 * subject and text to `draftEmail`. Senders are looked up through one shared helper at the end,
 * backed by the contact list where only an address is needed. Several answers return null when the
 * sentence matched but the details can't be used.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { formatDate } from '../../../src/lib/time.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseNumberWord, parseDateRange } from '../../assistant/spans.ts'
import {
  toEntryChoices,
  overlapsDateSpan,
  describeEntry,
} from '../../assistant/answerAboutEntries.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import { formatDateAndTime } from '../../company/dates.ts'
import profile from '../settings/profile.ts'
import emailCleanup from './cleanup.ts'
import { SAMPLE_EMAILS } from './emails.ts'
import emailPreferences from './preferences.ts'
import emailTriage from './reviews.ts'
import { EMAILS, toEmailEntry } from './topics.ts'
import {
  buildEmailBody,
  draftEmail,
  findContactByName,
  getNamesOfContactsAtCompany,
} from './writing.ts'

/**
 * Capture groups line up by position with the arguments after the turn, and an unmatched group
 * takes the argument's default. Adding a capturing group to a pattern therefore shifts the
 * arguments of its `answer`; use `(?:…)` for grouping alone.
 */
const skills: Skill[] = [
  {
    example: 'Check my email',
    pattern:
      /^(?:check|review|read|go through|run a full)\b.*\b(?:e-?mails?|inbox|mail|email triage review)\b/i,
    answer({ world, threadId, navigationToken }) {
      // The run's `uuid` goes into the panel event, so the opened inbox refers to the run just
      // started.
      const { uuid, mailbox } = world.use(emailTriage).start(threadId)
      return {
        steps: ['Opening your inbox…'],
        text: `I’m going through the newest unread messages in ${mailbox.label}. I’ll post the results here.`,
        events: [
          {
            type: 'workspace_open',
            thread_id: threadId,
            panel: 'email_inbox',
            run_uuid: uuid,
            navigation_token: navigationToken,
          },
        ],
      }
    },
  },
  {
    example: 'I’m in a meeting for 3 hours — monitor my emails',
    pattern:
      /^(?:i[’']?m (.+?)(?: for (?:half an|\w+) (?:hour|minute)s?)?[\s,;:–—-]+)?(?:monitor|answer|watch) my e?mails?(?: for (?:half an|\w+) (?:hour|minute)s?)?$/i,
    answer({ world, text }, reason = 'in a meeting') {
      // The next expression accepts a single word between “for” and the unit, so “half an hour”
      // has to become “30 minutes” first.
      const phrase = text.replace(/\bhalf an hour\b/i, '30 minutes')
      // Without a stated duration the defaults give 4 hours, which is 240 minutes below.
      const [, count = '4', unit = 'hour'] = /\bfor (\w+) (hour|minute)s?\b/i.exec(phrase) ?? []
      // Ignore unclear times such as "until three" or "for a day or two", because the assistant
      // must not answer emails for longer than the user wants.
      const isUnclear = /\b(?:until|till|(?:minute|hour|day|week)s?)\b/i.test(reason)
      // The negated comparison rejects NaN as well as zero, which `<= 0` would not do.
      if (isUnclear || !(parseNumberWord(count) > 0)) return null
      const isHours = unit.toLowerCase() === 'hour'
      // The duration is passed in minutes: “3 hours” becomes 180, “30 minutes” stays 30.
      world
        .use(profile)
        .startEmailAssistant(parseNumberWord(count) * (isHours ? 60 : 1), capitalize(reason))
      // Removing a leading “1 ” makes the sentence read “the next hour”.
      return {
        steps: ['Turning on your Email Assistant…'],
        text: `I’ll answer your email for the next ${formatCountWithNoun(parseNumberWord(count), unit).replace(/^1 /, '')} and copy you on every reply.`,
      }
    },
  },
  {
    example: 'Watch for Joan’s email about the permit today',
    pattern:
      /^watch (?:out )?for (?:an? |any |the )?(?:(.+?)[’']s )?e?mails?(?: from (.+?))?(?: about (.+?))?(?: (?:today|until .+))?$/i,
    answer(turn, owner = '', from = '', about = '') {
      const who = owner || from
      const name = who || capitalize(about)
      // With neither a sender nor a topic there is nothing to watch for.
      if (!name) return null
      // An address from a received email wins over the one in the contacts. It can stay empty, and
      // the watch is then still created.
      const sender =
        who && (findEmailBySender(who)?.from_email ?? findContactByName(turn, who)?.email)
      const days = parseDateRange(turn.text)
      // With a known address, “Joan’s email about the permit” targets that address and has the
      // topic “the permit”. Without one, `targets` is empty and the name moves into the topic,
      // “Joan: the permit”, so that it isn't lost. The expiry is 23:59 local time, converted to
      // UTC, so the last day still counts.
      turn.world.use(emailPreferences).watches.add({
        display_name: name,
        email_enabled: true,
        phone_enabled: false,
        source_type: 'manual',
        targets: sender ? [{ target_type: 'exact_email', target_value: sender }] : [],
        watch_options: {
          topic: [!sender && who, about].filter(Boolean).join(': '),
          expires_at: days && new Date(`${days.to}T23:59`).toISOString(),
          all_accounts: true,
        },
      })
      const what = [who && `from ${who}`, about && `about ${about}`].filter(Boolean).join(' ')
      return {
        text: `I’ll watch for emails ${what}${days ? ` until the end of ${formatDate(days.to)}` : ''} and let you know when one arrives. You can change this in your profile, under Email Preferences.`,
        events: [createOpenPanelEvent(turn, 'profile')],
      }
    },
  },
  {
    example: 'Emails from Joan Milton are always important',
    pattern: /^(?:treat )?e?mails? from (.+?) (?:are always|as|are) important\b/i,
    answer(turn, senderName = '') {
      const sender = findEmailBySender(senderName)
      const address = sender?.from_email ?? findContactByName(turn, senderName)?.email
      // The rule is stored by address, so a name alone is not enough and nothing is changed here.
      if (!address)
        return { text: `I don’t have an email address for ${senderName}. Add the contact first.` }
      turn.world
        .use(emailPreferences)
        .applySenderRule('priority_watch', { from_name: senderName, from_email: address })
      return { text: `Emails from ${senderName} (${address}) will always come first from now on.` }
    },
  },
  {
    example: 'How far is the cleanup of my mailbox?',
    pattern: /^how far is (?:the|my) (?:\w+ )?clean-?up\b/i,
    answer({ world }) {
      // Only the first run in the list is reported; an empty list leaves `run` undefined and
      // selects the other text.
      const [run] = world.use(emailCleanup).all()
      return {
        text: run
          ? `The status of the ${run.folder} cleanup is “${run.status}”. ${run.moved} emails have been moved so far.`
          : 'No cleanup is running. You can start one for each folder in Email.',
      }
    },
  },
  {
    example: 'Any news from Joan Milton?',
    pattern:
      /^(?:any (?:news|e?mails?) from|what did|has) (\p{L}+(?: \p{L}+)?)(?: (?:write|written|replied|answered|(?:say|said)(?!.*\b(?:call(?:ed)?|meeting)\b))\b.*)?$/iu,
    answer(turn, name = '') {
      const letter = findEmailBySender(name)
      if (!letter) return null
      const { from_name, subject, received_at, summary, body } = letter
      // The `m` flag makes `^` match at every line start, so blank lines get a “> ” too and the
      // body stays one quotation.
      return {
        steps: ['Checking your inbox…'],
        text: `${from_name} wrote on ${formatDateAndTime(received_at)}, about “${subject}”. ${summary}\n\n${body.replaceAll(/^/gm, '> ')}`,
        events: [createOpenPanelEvent(turn, 'email_inbox')],
      }
    },
  },
  {
    example: 'How many emails did I get today, and how many need an answer?',
    pattern:
      /^(?!how (?:do|can) i\b|.*\bcampaigns?\b)(?=.*\b(?:e-?mails?|inbox|mail|needs an answer)\b(?! address))(?=.*\b(?:latest|newest|most important|answer|attention|how many|sum up|accounts)\b)(?:what|which|how|do|show|list|sum|are)\b/i,
    answer(turn) {
      if (isAboutExternalService(turn.text)) return null
      // Without a time in the question, all sample emails count.
      const span = parseDateRange(turn.text)
      const receivedLetters = SAMPLE_EMAILS.filter(
        (it) => !span || overlapsDateSpan(it.received_at, span),
      )
      const priorityLetters = receivedLetters.filter(({ category }) => category === 'priority')
      // If nothing has priority, this stays false and the list falls back to the useful emails
      // instead of being empty.
      const wantsFirst = /\b(?:answer|attention)\b/i.test(turn.text) && priorityLetters.length > 0
      const usefulLetters = receivedLetters.filter(({ category }) => category === 'useful')
      const wantsLatest = /\b(?:latest|newest)\b/i.test(turn.text)
      // Compares timestamps as text, so they must share one format that sorts by time. `toSorted`
      // returns a copy and keeps the original order for the other lists.
      const byDate = receivedLetters.toSorted((a, b) => b.received_at.localeCompare(a.received_at))
      // “Latest” wins over “answer”. Otherwise priority emails come before useful ones: with 3
      // priority and 4 useful emails, all 3 and the first 2 are shown. The counts in the reply
      // still cover every email received.
      const shownEmails = (
        wantsLatest ? byDate : wantsFirst ? priorityLetters : [...priorityLetters, ...usefulLetters]
      ).slice(0, 5)
      const rows = shownEmails.map(
        ({ from_name, subject, summary }) =>
          `- **${subject || 'Without a subject'}**, ${from_name || 'unknown sender'}: ${summary}`,
      )
      const when = span ? ' during that time' : ''
      // Filtering drops the empty row text when no email was found. The choices come from the same
      // `shownEmails` as the rows, so both have the same order.
      return {
        steps: ['Checking your inbox…'],
        text: [
          `You received ${formatCountWithNoun(receivedLetters.length, 'email')}${when}. Waiting for a reply: ${priorityLetters.length}.`,
          rows.join('\n'),
        ]
          .filter(Boolean)
          .join('\n\n'),
        events: [createOpenPanelEvent(turn, 'email_inbox')],
        next: toEntryChoices(shownEmails.map(toEmailEntry), (nextTurn, entry) =>
          describeEntry(nextTurn, EMAILS, entry),
        ),
      }
    },
  },
  {
    example: 'Draft a reply to Joan Milton',
    pattern: /^(?:draft|write) (?:a |an )?(?:reply|answer) to (?!this\b|the\b)(.+)$/i,
    answer(turn, to = '') {
      const letter = findEmailBySender(to)
      // Uses the full sender name from the email, not the possibly shorter name typed, and leaves
      // a bracketed gap for the user to fill in.
      return letter
        ? draftEmail(
            turn,
            [letter.from_name],
            `Re: ${letter.subject}`,
            `thank you for your message about “${letter.subject}”. [What you want to answer]`,
          )
        : null
    },
  },
  {
    example: 'Email Joan Milton that the estimate is ready',
    // Case-sensitive, because names begin with a capital letter.
    pattern:
      /^["“]?(?:[Ee]-?mail|[Ww]rite to|[Tt]hank|[Ss]end(?= .+ an e?mail\b)|(?:[Ww]rite|[Ss]end|[Dd]raft) an? (?:\w+ )?e?mail to) (everyone at )?(\p{Lu}\p{L}+(?:(?:,|,? and)? \p{Lu}\p{L}+)*)(?: an e?mail)?(?: (that says|that|to say(?: that)?|and|for|about|with the subject)|:) ([^]+?)["”]?$/u,
    // After a colon, as in “Email Joan: …”, no linking word is captured and `link` becomes “that”.
    answer(turn, everyone = '', to = '', link = 'that', words = '') {
      if (isAboutExternalService(turn.text)) return null
      const wish = parseUserRequest(words.replace(/ and save it as a draft\b.*/i, '')).sentence
      // Splits sentences only after two letters or digits, so the initial in “J. Milton” stays
      // with its name. “The estimate is ready. Call me” gives one `first` and one entry in
      // `others`.
      const [first = wish, ...others] = wish.split(/(?<=[\p{L}\d]{2})[.;] /u)
      // “the permit that says it is approved” gives the subject “the permit” and the text “it is
      // approved”. Without “that says”, the whole sentence is the subject and `said` is undefined,
      // so the body is built below.
      const [subject = first, said] = first.split(/ that says /i)
      const colleagues = everyone ? getNamesOfContactsAtCompany(turn, to) : []
      // If no contacts are found at the company, `to` itself is used. Trying “and” before the
      // plain comma splits “Joan, and Ann” into two names without a stray “and”.
      const readers = colleagues.length > 0 ? colleagues : to.split(/,? and |, /)
      return draftEmail(
        turn,
        readers,
        subject,
        said ?? buildEmailBody(turn.text, link, subject),
        others,
      )
    },
  },
]
export default skills

/**
 * Returns the first match in list order, which need not be the newest email. Being a `const` below
 * the table, it can be called only once the module has loaded, so use it inside an `answer`, not
 * while the array is built.
 */
const findEmailBySender = (name: string) =>
  SAMPLE_EMAILS.find(({ from_name }) => containsWords(from_name, name))
