import type { Role } from '../../../lib/session.ts'
import type { ModelRecord, ModelRoster } from '../models/roster.ts'

export type Reviewer = Pick<ModelRecord, 'id' | 'label' | 'family'>

export const MAX_REVIEWERS = 3

/** Models that can be selected as reviewers until the service has returned the available ones. */
const FALLBACK_REVIEWERS: readonly Reviewer[] = [
  { id: 'qv-2', label: 'QV Skyvale 1.3', family: 'Quorvin' },
  { id: 'qv-1', label: 'QV Dunmere 1.3', family: 'Quorvin' },
  { id: 'claude-sonnet-4-6', label: 'Claude Sonnet 4.6', family: 'Claude' },
  { id: 'gpt-5.6-luna', label: 'GPT-5.6 Luna', family: 'OpenAI' },
]

/** Returns the models that can review an answer: all except the one that answers new messages. */
export const getAvailableReviewerModels = (
  { models }: Pick<ModelRoster, 'models'>,
  currentModelId: string,
): readonly Reviewer[] =>
  (models.length > 0 ? models : FALLBACK_REVIEWERS).filter(({ id }) => id !== currentModelId)

/**
 * Selects or deselects a reviewer. Admins and staff can select several. For everyone else, a new
 * choice replaces the previous one.
 */
export function toggleReviewer(
  selectedIds: readonly string[],
  id: string,
  userRole: Role = 'client',
) {
  if (selectedIds.includes(id)) return selectedIds.filter((other) => other !== id)
  if (userRole !== 'admin' && userRole !== 'staff') return [id]
  return selectedIds.length < MAX_REVIEWERS ? [...selectedIds, id] : selectedIds
}
