/*
 * Lets the user extend the price book, look up expiring quotes, add companies and fill in the
 * company profile by chat. A skill pairs a pattern with an answer, whose arguments after the turn
 * are the pattern’s captured words. Most answers write to the companies tables directly and report
 * the change as an event. Replacing a different price asks first, and the profile is a chain of
 * questions in which each reply leads to the next one.
 */
import { capitalize } from '../../assistant/words.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { STOP_PATTERN, addYesNoQuestion } from '../../assistant/next.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { answerWithEntryList } from '../../assistant/answerAboutEntries.ts'
import { JOBS } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { parseAmount } from '../../company/numbers.ts'
import type { Skill } from '../../assistant/skills.ts'
import { formatMoney } from '../../../src/lib/money.ts'
import { titleCaseKey } from '../../../src/lib/text.ts'
import companies, { type Company } from './companies.ts'
import { PROFILE, QUOTES } from './topics.ts'

/**
 * The arguments of answer follow the order of the capturing groups. Groups that only bundle
 * alternatives must stay non-capturing, or the name, price and unit would shift.
 */
const skills: Skill[] = [
  {
    example: 'Add a product: ridge vent, $48',
    pattern:
      /^(?:add|create|new)(?: an?| another)?(?: new)? product\b[:,]? (.+?)(?:,| for| at)? \$ ?([\d.,]*\d)(?: (?:a|per|an) (\w+))?$/i,
    // “Add a product: copper gutter, $1,250” arrives as “copper gutter” and “1,250”, and is saved
    // as “Copper gutter” for 1250. The pattern requires a price, unlike the one for services.
    answer({ world }, name = '', price = '', unit = '') {
      const product = world
        .use(companies)
        .products.add({ name: capitalize(name), price: parseAmount(price), unit })
      return {
        steps: ['Adding a product…'],
        text: `“${product.name}” is in your price book for ${formatMoney(product.price)}.`,
        events: [createResourceChangedEvent('companies', product.id)],
      }
    },
  },
  {
    example: 'Add a service: moss removal, from $240',
    pattern:
      /^(?:add|create|new)(?: an?| another)?(?: new)? service\b[:,]? (.+?)(?:,? (from|starting at|for|at)? ?\$ ?([\d.,]*\d)(?: (?:a|per|an) (\w+))?)?$/i,
    // “from $240” and “starting at $240” save 240 as the lower end of a range, while “for $240” or
    // a bare “$240” is a fixed price. The reply repeats the user’s own word for it. Without a
    // unit, the service is priced per job.
    answer({ world }, name = '', from = '', price = '', unit = '') {
      const service = world.use(companies).services.add({
        name: capitalize(name),
        ...(price && {
          price_min: parseAmount(price),
          price_type: /^(?:from|starting at)$/i.test(from) ? 'range' : 'fixed',
        }),
        unit: unit || 'job',
      })
      return {
        steps: ['Adding a service…'],
        text: `“${service.name}” is now one of the services you offer${price && `, ${from || 'for'} ${formatMoney(parseAmount(price))}`}.`,
        events: [createResourceChangedEvent('companies', service.id)],
      }
    },
  },
  {
    pattern:
      /^(?:add|put) (.+) (?:to|on|into) (?:my|our|the) price (?:list|book)(?: (?:for|at) \$ ?([\d.,]*\d))?$/i,
    answer({ world }, words = '', price = '') {
      const { services } = world.use(companies)
      // The whole name has to agree, apart from case, so “roof wash” finds “Roof Wash” but not
      // “Roof wash, large”.
      const hasRequestedName = ({ name }: { name: string }) =>
        name.toLowerCase() === words.toLowerCase()
      const existing = services.all().find(hasRequestedName)
      // Setting price_max to null clears the upper end of an earlier range, which would otherwise
      // remain beside the new fixed price.
      const costs = price
        ? { price_min: parseAmount(price), price_max: null, price_type: 'fixed' as const }
        : {}
      // Writes only when it is called: at once if there is nothing to confirm, or as the callback
      // of the question below. Both ways give the same answer.
      const saveServiceAndBuildAnswer = (): Answer => {
        const { id, name } = existing
          ? services.change(existing.id, costs)
          : services.add({ name: capitalize(words), ...costs })
        return {
          text: `“${name}” is now one of the services you offer${price && `, for ${formatMoney(parseAmount(price))}`}.`,
          events: [createResourceChangedEvent('companies', id)],
        }
      }
      // Drops the ends of the price range that aren’t set, but keeps a price of 0.
      const old = [existing?.price_min, existing?.price_max].flatMap((it) => it ?? [])
      // Asks if either end differs from the new price. A service at $200 to $300 that is put in
      // for $200 leads to a question, because the 300 would be lost; one at $200 alone is saved
      // without asking.
      return existing && price && old.length > 0 && old.some((it) => it !== parseAmount(price))
        ? addYesNoQuestion(
            {
              text: `“${existing.name}” is on your price list for ${old.map((it) => formatMoney(it)).join(' to ')}.`,
            },
            `Should I change that to ${formatMoney(parseAmount(price))}?`,
            saveServiceAndBuildAnswer,
          )
        : saveServiceAndBuildAnswer()
    },
  },
  {
    example: 'Which quotes expire this week?',
    pattern:
      /^(?:which|what|show|list|any)\b.*\bquotes\b.*\b(?:expir(?:es?|ing)|(?:runs?|running) out)\b|^who has not answered\b.*\bquotes\b/i,
    answer(turn) {
      // A quote entry has no expiration date of its own, so its job is found by the quote number
      // in the entry. Entries without a job, or with a quote that isn’t in the “sent” state, are
      // dropped.
      const waiting = QUOTES.entries(turn.world).flatMap((entry) => {
        const job = JOBS.find(({ quote }) => entry.about?.includes(quote.number))
        return job?.quote.status === 'sent' ? { ...entry, on: dateFromNow(job.quote.endsIn) } : []
      })
      const ending = {
        ...QUOTES,
        called: 'quotes waiting for an answer, sorted by expiration date',
      }
      // Only the date range comes from the user’s sentence. The rest of the request is parsed from
      // the fixed word “quotes”, so other words of the question can’t narrow the list.
      const request = { ...parseUserRequest('quotes'), span: parseDateRange(turn.text) }
      // Comparing the dates as text sorts them by time only as long as dateFromNow puts the year
      // first, then the month and the day.
      return answerWithEntryList(
        turn,
        { ...ending, entries: () => waiting.toSorted((a, b) => a.on.localeCompare(b.on)) },
        request,
      )
    },
  },
  {
    pattern: /^(?:add|save) (.+) as an? (?:new )?(?:client|customer|partner)(?: company)?$/i,
    answer(turn, name = '') {
      const table = turn.world.use(companies).companies
      // Looks for the name without regard to case before adding, so saying the same sentence twice
      // doesn’t create a second company.
      const existing = table
        .all()
        .find((it) => it.company_name.toLowerCase() === name.toLowerCase())
      const { id, company_name } = existing ?? table.add({ company_name: name })
      return {
        text: `“${company_name}” is ${existing ? 'already' : 'now'} one of your companies.`,
        events: [
          createOpenPanelEvent(turn, 'companies'),
          createResourceChangedEvent('companies', id),
        ],
      }
    },
  },
  {
    example: 'Help me set up our company profile',
    pattern: /\bset up (?:our|my|the) company profile\b/i,
    answer: (turn) => askNextProfileQuestion(turn),
  },
  {
    pattern: /\b(?:price|service|product) list\b.*\b(?:from|import)\b/i,
    answer: (turn) => ({
      text: 'Open the company, then choose “Import from CRM or file” above its services. You can import from a file or a connected service, and you’ll see each price before it’s saved.',
      events: [createOpenPanelEvent(turn, 'companies')],
    }),
  },
]
export default skills

/**
 * Reads the table on each call, so a profile question sees what the previous reply has saved.
 */
const getCompaniesAndOwnCompany = ({ world }: Turn) => {
  const table = world.use(companies).companies
  return { table, own: table.all().find(({ is_internal }) => is_internal) }
}

/** Asks for the missing parts of the company profile, one after the other, until the user stops. */
function askNextProfileQuestion(turn: Turn, intro = '', skipped: readonly string[] = []): Answer {
  const { table, own } = getCompaniesAndOwnCompany(turn)
  // Takes the first field, in the order of PROFILE, that is empty and wasn’t skipped. No position
  // is stored: a saved field drops out because it now has a value.
  const missing = own && PROFILE.find((name) => !own[name] && !skipped.includes(name))
  if (!missing)
    return {
      text: `${intro}Your company profile is complete.`,
      events: [createOpenPanelEvent(turn, 'companies')],
    }
  const name = titleCaseKey(missing)
  return {
    text: `${intro}What should your profile say under **${name}**? Say “skip” to move on.`,
    next: {
      // The skipped names travel along in this closure and aren’t saved, so a later run of the
      // setup asks for those fields again.
      reply(nextTurn, words) {
        if (STOP_PATTERN.test(words))
          return { text: 'All right. I’ve saved everything you told me.' }
        // A skipped field is still empty, so without its name in the list the same question would
        // come right back.
        if (/^skip\b/i.test(words))
          return askNextProfileQuestion(nextTurn, '', [...skipped, missing])
        // Has to happen before the next question is built, which searches the table for empty
        // fields and would find this one again.
        table.change(own.id, { [missing]: nextTurn.text.trim() } satisfies Partial<Company>)
        const answer = askNextProfileQuestion(nextTurn, `${name} is saved. `, skipped)
        // Keeps the events of the next answer, since the final one opens the companies panel, and
        // adds the change that was just saved.
        return {
          ...answer,
          events: [...(answer.events ?? []), createResourceChangedEvent('companies', own.id)],
        }
      },
    },
  }
}
