import { DetailList, HintText, Section } from '../../../kit/ui/index.ts'
import { getBrandGuideSections, type BrandSnapshot } from './brand.ts'

/** Shows the rules of a brand kit, for example for fonts, in collapsible sections. */
export const BrandGuide = ({ snapshot }: { snapshot: BrandSnapshot }) => (
  <>
    {getBrandGuideSections(snapshot).map(({ title, pairs }) => (
      <Section key={title} title={title} className="qv-brand-guide qv-section-quiet">
        <DetailList details={pairs} />
      </Section>
    ))}
    {snapshot.details_notice && <HintText>{snapshot.details_notice}</HintText>}
  </>
)
