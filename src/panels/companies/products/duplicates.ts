import { idAsIs, list, object, readAnyValue, text, textId, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readProduct, type CompanyProduct } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'
import { parseAmount } from '../prices.ts'

const ERROR_MESSAGE_OPTIONS = {
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not refresh products. Try again.',
} as const

const readGroup = object({ key: textId, items: list(readProduct) })

export type DuplicateGroup = Read<typeof readGroup>

const readReview = object({ revision: readAnyValue, groups: list(readGroup) })

export type DuplicateReview = Read<typeof readReview>

export const loadDuplicateProducts = (companyId: number) =>
  requestCompanies(path`/api/companies/${companyId}/catalog-import/duplicates`, {
    ...ERROR_MESSAGE_OPTIONS,
    cache: 'no-store',
    read: readReview,
  })

/**
 * Sends the requests that remove duplicate products or undo the removal. If the response to a
 * removal was lost, a retry doesn't remove more products, but returns the `cleanup_id` that is
 * needed to undo it.
 */
const idempotentRequest = createIdempotentClient(requestCompanies)

const getImportStepUrl = (companyId: number, stepName: string) =>
  path`/api/companies/${companyId}/catalog-import/${stepName}`

const readCleanup = object({ cleanup_id: idAsIs, response: text })

export type CleanupId = Read<typeof readCleanup>['cleanup_id']

export const removeDuplicateProducts = (
  companyId: number,
  revision: DuplicateReview['revision'],
  ids: readonly number[],
) =>
  idempotentRequest.create(getImportStepUrl(companyId, 'remove-duplicates'), {
    ...ERROR_MESSAGE_OPTIONS,
    json: { revision, remove_ids: ids },
    read: readCleanup,
  })

export const restoreDuplicateProducts = (companyId: number, cleanupId: CleanupId) =>
  idempotentRequest.create(getImportStepUrl(companyId, 'undo-cleanup'), {
    ...ERROR_MESSAGE_OPTIONS,
    json: { cleanup_id: cleanupId },
    read: object({ response: text }),
  })

/**
 * Returns the ids of products that are identical to an earlier one, so that they can be removed.
 */
export const findIdenticalCopyIds = (groups: readonly DuplicateGroup[]): number[] =>
  groups.flatMap(({ items }) => {
    const seen = new Set<string>()
    return items.flatMap((item) => {
      const signature = getNormalizedProductContent(item)
      const isCopy = seen.has(signature)
      seen.add(signature)
      return isCopy ? item.id : []
    })
  })

/**
 * Returns the content of a product as one text, to find duplicates. It is the same for products
 * that only differ in spacing, capitalization or fractions of a cent.
 */
function getNormalizedProductContent(product: CompanyProduct): string {
  const { name, description, category, sku, unit, quoting_permission, status } = product
  const texts = [name, description, category, sku, unit, quoting_permission, status].map((text) =>
    text.trim().replaceAll(/\s+/g, ' ').toLowerCase(),
  )
  const { price, price_range_min, price_range_max } = product
  const prices = [price, price_range_min, price_range_max].map(
    (value) => parseAmount(value)?.toFixed(2) ?? value ?? 'blank',
  )
  return JSON.stringify([...texts, ...prices])
}
