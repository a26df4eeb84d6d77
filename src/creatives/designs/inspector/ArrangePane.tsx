import { Section } from '../../../kit/ui/index.ts'
import { SelectionControls } from '../canvas/SelectionControls.tsx'

/** Where the selected objects lie. */
export const ArrangePane = () => (
  <Section title="Align & space objects" initiallyOpen>
    <SelectionControls />
  </Section>
)
