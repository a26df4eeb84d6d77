import { Notice, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { CatalogReceipt } from './catalog.ts'

/** Shows which products or services an import has added, and which ones it has skipped. */
export const ImportReceipt = ({ receipt }: { receipt: CatalogReceipt }) => {
  const { added, skipped, warnings } = receipt
  return (
    <Notice tone="success">
      {formatCountWithNoun(added.length, 'item')} added, {skipped.length} skipped. Existing prices
      and CRM records were preserved.
      {skipped.length + warnings.length > 0 && (
        <Section
          title="What was not imported / review notes"
          className="qv-section-quiet qv-catalog-notes"
          hidesTitleFromAssistant
        >
          <ul>
            {skipped.map(({ name, reason }) => (
              <li key={name}>
                {name}: {reason}
              </li>
            ))}
            {warnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        </Section>
      )}
    </Notice>
  )
}
