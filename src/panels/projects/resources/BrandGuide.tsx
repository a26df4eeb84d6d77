import { Facts, Hint, Section } from '../../../kit/ui/index.ts'
import { brandGuide, type BrandSnapshot } from './brand.ts'

/** The rules of a brand, in collapsible sections. */
export const BrandGuide = ({ snapshot }: { snapshot: BrandSnapshot }) => (
  <>
    {brandGuide(snapshot).map(({ title, pairs }) => (
      <Section key={title} title={title} className="qv-brand-guide qv-section-quiet">
        <Facts facts={pairs} />
      </Section>
    ))}
    {snapshot.details_notice && <Hint>{snapshot.details_notice}</Hint>}
  </>
)
