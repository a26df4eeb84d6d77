import { createWordMatcher, getKeywords } from '../../assistant/words.ts'
import type { Email } from './emails.ts'
import type { PriorityWatch, SenderRule } from './preferences.ts'

/** Assigns a category to an email, based on the user's rules and watches for its sender. */
export function categorizeEmailAndCountMatches(
  email: Email,
  rules: readonly SenderRule[],
  watches: readonly PriorityWatch[],
): Email & { is_priority_watch: boolean } {
  const { category, priority_reason: reason } = email
  const watch = watches.find((it) => matchesPriorityWatch(email, it))
  if (watch) {
    watch.match_count++
    watch.last_matched_at = new Date().toISOString()
  }
  const matchingRules = rules.filter((it) => !it.archived && isSentBy(email, it.sender_pattern))
  // A rule for a sender's address takes precedence over one for its domain.
  const rule = matchingRules.find((it) => it.match_type === 'exact') ?? matchingRules[0]
  if (rule) rule.hit_count++
  const action = watch ? 'always_show' : rule?.action
  const getEmailCategory = () => {
    if (watch?.force_top_priority) return 'priority'
    if (action === 'always_skip') return 'skipped'
    return action === 'always_show' && category === 'skipped' ? 'useful' : category
  }
  return {
    ...email,
    is_priority_watch: Boolean(watch),
    priority_reason: reason || (watch ? `Priority Watch for ${watch.display_name}` : ''),
    category: getEmailCategory(),
  }
}

/**
 * Returns whether the user's watch for certain emails applies to this email. If the watch has a
 * sender and a topic, both have to match.
 */
function matchesPriorityWatch(
  email: Email,
  { archived, email_enabled, ...watch }: PriorityWatch,
): boolean {
  const { targets, watch_options: options } = watch
  const about = getKeywords(options.topic)
  const isOver = options.expires_at && Date.parse(options.expires_at) < Date.now()
  if (archived || !email_enabled || isOver || targets.length + about.length === 0) return false
  return (
    (targets.length === 0 || targets.some((it) => isSentBy(email, it.target_value))) &&
    (about.length === 0 || about.some(createWordMatcher(Object.values(email).join(' '))))
  )
}

/** Returns whether `senderPattern` is the name, the address or the domain of the sender. */
function isSentBy({ from_name, from_email }: Email, senderPattern: string): boolean {
  const [pattern, name, email] = [senderPattern, from_name, from_email].map((it) =>
    it.trim().toLowerCase(),
  )
  return Boolean(pattern) && [name, email, email?.split('@')[1]].includes(pattern)
}
