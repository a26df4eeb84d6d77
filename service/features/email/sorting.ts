import { wordMatcher, getKeywords } from '../../assistant/words.ts'
import type { Letter } from './letters.ts'
import type { PriorityWatch, SenderRule } from './preferences.ts'

/** Sorts an email for a new review, based on the decisions about its sender. */
export function sortLetter(
  letter: Letter,
  rules: readonly SenderRule[],
  watches: readonly PriorityWatch[],
): Letter & { is_priority_watch: boolean } {
  const { category, priority_reason: reason } = letter
  const watch = watches.find((it) => isWatched(letter, it))
  if (watch) {
    watch.match_count++
    watch.last_matched_at = new Date().toISOString()
  }
  const meant = rules.filter((it) => !it.archived && isFrom(letter, it.sender_pattern))
  // A rule for an address takes precedence over one for its domain.
  const rule = meant.find((it) => it.match_type === 'exact') ?? meant[0]
  if (rule) rule.hit_count++
  const action = watch ? 'always_show' : rule?.action
  return {
    ...letter,
    is_priority_watch: Boolean(watch),
    priority_reason: reason || (watch ? `Priority Watch for ${watch.display_name}` : ''),
    category: watch?.force_top_priority
      ? 'priority'
      : action === 'always_skip'
        ? 'skipped'
        : action === 'always_show' && category === 'skipped'
          ? 'useful'
          : category,
  }
}

/** Compares the sender or the topic, or both if the watch has both. */
function isWatched(letter: Letter, { archived, email_enabled, ...watch }: PriorityWatch): boolean {
  const { targets, watch_options: options } = watch
  const about = getKeywords(options.topic)
  const isOver = options.expires_at && Date.parse(options.expires_at) < Date.now()
  if (archived || !email_enabled || isOver || targets.length + about.length === 0) return false
  return (
    (targets.length === 0 || targets.some((it) => isFrom(letter, it.target_value))) &&
    (about.length === 0 || about.some(wordMatcher(Object.values(letter).join(' '))))
  )
}

/** Whether the text is the name, the address or the domain of the sender. */
function isFrom({ from_name, from_email }: Letter, wanted: string): boolean {
  const [pattern, name, email] = [wanted, from_name, from_email].map((it) =>
    it.trim().toLowerCase(),
  )
  return Boolean(pattern) && [name, email, email?.split('@')[1]].includes(pattern)
}
