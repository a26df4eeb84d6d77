import { loadModelRoster } from '../../chat/index.ts'
import { localStore } from '../../lib/storage.ts'

/** A model that can give a second opinion. */
export interface AvailableReviewer {
  id: string
  label: string
  /** What the model is good for, or who makes it. */
  note: string
  details: readonly string[]
}

export const MAX_REVIEWERS = 5

/** Returns the models that the account can use, except the one that has made the review. */
export async function loadAvailableReviewerModels(
  excludedModelId: string,
): Promise<AvailableReviewer[]> {
  const { models } = await loadModelRoster()
  return models
    .filter(({ id }) => id !== excludedModelId)
    .map(({ id, label, family, model_subtitle, details }) => ({
      id,
      label: label || id,
      note: model_subtitle || family.toUpperCase(),
      details,
    }))
}

const PICKS_KEY = 'qv_review_reviewer_picks'

/**
 * Returns the reviewers that the user selected last, without models that are no longer available.
 */
export const getStoredReviewerIds = (available: readonly AvailableReviewer[]): string[] =>
  (localStore.readJson(PICKS_KEY, isStringArray) ?? [])
    .filter((pick) => available.some(({ id }) => id === pick))
    .slice(0, MAX_REVIEWERS)

export const storeSelectedReviewerIds = (reviewerIds: readonly string[]): boolean =>
  localStore.writeJson(PICKS_KEY, reviewerIds)

const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string')
