/*
 * Connects campaigns to the assistant as a topic: how to list them, create one, and answer
 * questions about one. `getCampaignEntries` turns stored campaigns into entries, and the acts
 * receive such an entry and use its id to read the log, channels, pieces or reports. The brief and
 * a newly created campaign both lead to a follow-up question, whose reply goes through
 * `fillCampaignField` into the campaign. Tables such as `MEDIA` and `PIECES` stand below the acts,
 * which works because they are only read when an answer is built.
 */
import { formatDate } from '../../../src/lib/time.ts'
import { formatMoney } from '../../../src/lib/money.ts'
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { capitalize } from '../../assistant/words.ts'
import { parseAmount } from '../../company/numbers.ts'
import type { Act, Entry, Topic } from '../../assistant/topics.ts'
import type { World } from '../../world/world.ts'
import campaigns, { STATUSES, type StoredCampaign } from './campaigns.ts'
import campaignPieces from './pieces.ts'
import results, { groupBy } from './results.ts'

const getCampaign = ({ world }: Turn, { id }: Entry) => world.use(campaigns).table.get(id)

/** Creates an answer that also opens the Campaigns panel. */
const createCampaignAnswer = (
  turn: Turn,
  { title }: Entry,
  ...parts: (string | null | undefined)[]
): Answer => ({
  steps: ['Reading the campaign…'],
  text: [`**${title}**`, ...parts].filter(Boolean).join('\n\n'),
  events: [createOpenPanelEvent(turn, 'campaigns')],
})

/**
 * Questions that the assistant asks to complete a campaign's brief, by field. It asks the question
 * of the first empty field.
 */
const BRIEF = {
  objective: 'What should people do after they see it, and how many of them?',
  target_audience: 'Who is it for?',
  target_geo: 'Where do they live?',
  budget: 'What’s your budget?',
  end_date: 'When does it end?',
} satisfies Partial<Record<keyof StoredCampaign, string>>

const acts: readonly Act[] = [
  {
    pattern: /\blog\b/i,
    answer(turn, entry) {
      // At most six log lines are shown, in the order in which `getLog` returns them.
      const lines = turn.world
        .use(campaigns)
        .getLog(entry.id)
        .slice(0, 6)
        .map(({ created_at, content }) => `- ${formatDate(created_at)}: ${content}`)
      // Joining no lines gives an empty string, so `||` is needed here. With `??` the fallback
      // text would never appear.
      return createCampaignAnswer(turn, entry, lines.join('\n') || 'Its log is still empty.')
    },
  },
  {
    pattern: /\btracking labels?\b|\butm\b/i,
    answer(turn, entry) {
      const { platforms } = getCampaign(turn, entry)
      // A platform without an entry in `MEDIA` gets the medium “referral”.
      const rows = platforms.map(
        ({ platform }) =>
          `- ${platform}: source \`${platform}\`, medium \`${MEDIA[platform] ?? 'referral'}\``,
      )
      return createCampaignAnswer(
        turn,
        entry,
        'The source shows where a visitor came from, and the medium shows the type of ad:',
        rows.join('\n') || 'It doesn’t have any channels yet. Add one first.',
        'Use lowercase, and always spell them the same way. You can create links under Tracking.',
      )
    },
  },
  {
    pattern: /\b(?:brief|assets)\b/i,
    answer(turn, entry) {
      const campaign = getCampaign(turn, entry)
      const pieces = turn.world
        .use(campaignPieces)
        .all()
        .filter(({ campaign_id }) => campaign_id === campaign.id)
      // Entries come in the order of `BRIEF`, so that order decides what is asked first. If the
      // goal and audience are filled in but the place isn’t, the question is “Where do they
      // live?”. Any falsy value counts as empty, including a budget of 0.
      const gap = Object.entries(BRIEF).find(([field]) => !campaign[field as keyof typeof BRIEF])
      const answer = createCampaignAnswer(
        turn,
        entry,
        Object.entries(entry.facts ?? {})
          .flatMap(([name, value]) => (value ? `- ${name}: ${value}` : []))
          .join('\n'),
        `${formatCountWithNoun(pieces.length, 'text or picture', 'texts and pictures')} are saved with it. ${suggestMissingAdPiece(pieces)}`,
      )
      // With a complete brief there is nothing to ask, so the answer goes out without a follow-up.
      if (!gap) return answer
      const [field, question] = gap
      // The callback keeps the campaign’s id and the field from this turn, so the reply is saved
      // to the field that was asked about. `askForDetails` gets the question without its question
      // mark, while the text below keeps it.
      const nextQuestion = askForDetails([question.replace(/\?$/, '')], (nextTurn, words) =>
        fillCampaignField(nextTurn, campaign.id, field, words),
      )
      // `text` comes last so that it wins over any text in `nextQuestion`. The user then sees the
      // brief and the question together.
      return { ...answer, ...nextQuestion, text: `${answer.text}\n\n${question}` }
    },
  },
  {
    pattern: /\b(?:performance|analy[sz]e|results|how (?:is|did|does|do)|calls|brought)\b/i,
    isReadOnly: true,
    answer(turn, entry) {
      const rows = turn.world.use(results).getRows(Number(entry.id))
      // The code relies on the newest report coming first and the oldest last: the end of the
      // period is read from the first row, and its start from the last.
      const [latest] = rows
      if (!latest)
        return createCampaignAnswer(
          turn,
          entry,
          'There are no reports yet. Import the first one once the ads have run for a week.',
        )
      const since = rows.at(-1)?.date_from
      // Adds up all reports of a source to get one table row per source. Missing metrics count as
      // 0.
      const bySource = [...groupBy(rows, ({ source }) => source)].map(([source, own]) => {
        const sumCampaignMetric = (metric: 'spend' | 'clicks' | 'conversions') =>
          own.reduce((all, row) => all + (row[metric] ?? 0), 0)
        const [spend, found] = [sumCampaignMetric('spend'), sumCampaignMetric('conversions')]
        // `each` is the cost of one result: 300 spent on 6 results gives 50. With costs but no
        // results the division gives `Infinity`, which sorts last, and the table shows a dash
        // instead.
        return {
          source: source.replace(/^csv_/, ''),
          spend,
          clicks: sumCampaignMetric('clicks'),
          found,
          each: spend / found,
        }
      })
      // Sorted by cost per result, lowest first. With sources at 50, 80 and 100, `best` is the one
      // at 50 and `worst` the one at 100.
      const [best, ...otherSources] = bySource.toSorted((one, other) => one.each - other.each)
      // With a single source this is undefined. The closing advice is then undefined too, and
      // `createCampaignAnswer` drops it, so a source is never compared with itself.
      const worst = otherSources.at(-1)
      return createCampaignAnswer(
        turn,
        entry,
        `Reports from ${formatDate(since)} to ${formatDate(latest.date_to)}:`,
        [
          '| Channel | Cost | Clicks | Results | Each |\n| --- | ---: | ---: | ---: | ---: |',
          ...bySource.map(
            ({ source, spend, clicks, found, each }) =>
              `| ${source} | ${formatMoney(spend)} | ${clicks} | ${found} | ${found ? formatMoney(each) : '—'} |`,
          ),
        ].join('\n'),
        `Your goal: ${entry.facts?.['Goal'] ?? 'not filled in yet'}.`,
        best &&
          worst &&
          `Results cost the least on ${best.source}. Look at ${worst.source} first, and change one thing at a time.`,
      )
    },
  },
]

const MEDIA: Record<string, string> = {
  google: 'cpc',
  meta: 'paid-social',
  linkedin: 'paid-social',
  radio: 'audio',
}

const suggestMissingAdPiece = (pieces: readonly { type: string }[]) => {
  // Only the first missing type is named, in the order of `PIECES`. A campaign that has just a
  // headline is told that it lacks the text of an ad.
  const missing = Object.entries(PIECES).find(([type]) => !pieces.some((it) => it.type === type))
  return missing ? `The main thing missing is ${missing[1]}.` : 'It has everything an ad needs.'
}

/**
 * The keys must equal the `type` values of the stored pieces, or a piece that exists is reported
 * as missing.
 */
const PIECES = {
  headline: 'a headline',
  ad_copy: 'the text of an ad',
  image_generated: 'a picture',
}

/** Saves the user's answer to a question about the campaign. */
function fillCampaignField(turn: Turn, id: number, field: string, replyText: string): Answer {
  // Converts the reply to the type of its field. For a budget, everything except digits, dots and
  // commas is removed first, so “about $1,500” reaches `parseAmount` as “1,500”. For an end date,
  // only the end of the parsed range counts. Other fields keep the user’s words unchanged.
  const value =
    field === 'budget'
      ? parseAmount(replyText.replaceAll(/[^\d.,]/g, ''))
      : field === 'end_date'
        ? parseDateRange(replyText)?.to
        : replyText
  // An unreadable amount or date, a budget of 0 and an empty reply all stop here, before anything
  // is saved. This answer has no `next`, so the question isn’t asked again.
  if (!value)
    return { text: 'I’m not sure where that belongs in the brief. You can add it in the campaign.' }
  const { name } = turn.world.use(campaigns).changeCampaign(id, { [field]: value })
  return {
    text: `It’s now in the brief for “${name}”.`,
    events: [createOpenPanelEvent(turn, 'campaigns'), createResourceChangedEvent('campaigns', id)],
  }
}

export const topics: readonly Topic[] = [
  {
    called: 'campaigns',
    pattern: /(?<!mailchimp (?:draft )?)\b(?:campaigns?|ads?|advertising)\b/i,
    states: STATUSES,
    panel: 'campaigns',
    example: 'How is my campaign “Spring roof check” doing?',
    entries: getCampaignEntries,
    acts,
    // For “Plan a spring campaign for our customers” with the title “Our customers”, the kind is
    // “spring campaign”, and the name becomes “spring campaign for our customers” before
    // `capitalize`. Without such a phrase, the title is used as it is.
    make(turn, title, { sentence }) {
      // Include the kind of campaign in the name, such as "spring campaign". Otherwise, "a spring
      // campaign for our customers" would be named only after the customers.
      const kind = /\ban? (\w+ campaign)\b/i.exec(sentence)?.[1]
      const { id, name } = turn.world.use(campaigns).createCampaign({
        name: kind
          ? capitalize(`${kind} for ${title.replace(/^./, (it) => it.toLowerCase())}`)
          : title,
      })
      // `next` takes the user’s following message as the campaign’s goal, which is why the text
      // ends with that question.
      return {
        steps: ['Setting up the campaign…'],
        text: `“${name}” is now in Campaigns. Next, set a goal. What should people do after they see it?`,
        events: [
          createOpenPanelEvent(turn, 'campaigns'),
          createResourceChangedEvent('campaigns', id),
        ],
        next: { reply: (nextTurn, words) => fillCampaignField(nextTurn, id, 'objective', words) },
      }
    },
  },
]

/**
 * Builds the entries from current campaigns only. The first alert takes precedence over the hint
 * about a missing goal, so a campaign shows one need at a time. Facts can be empty, and the brief
 * leaves those out. The results answer reads `Goal` by its exact key, so renaming it here would
 * break that line.
 */
function getCampaignEntries(world: World): Entry[] {
  const { getAlerts, getTotalSpend } = world.use(results)
  return world
    .use(campaigns)
    .getCurrentCampaigns()
    .map(({ id, name, objective, notes, budget, end_date, ...campaign }) => ({
      id,
      title: name,
      is: [campaign.overall_status],
      about: [campaign.target_geo],
      needs: getAlerts(id)[0]?.message ?? (objective ? null : 'It doesn’t have a goal yet.'),
      facts: {
        Goal: objective,
        Spent: formatMoney(getTotalSpend(id)),
        Budget: budget && formatMoney(budget),
        For: campaign.target_audience,
        Until: formatDate(end_date),
      },
      text: notes,
    }))
}
