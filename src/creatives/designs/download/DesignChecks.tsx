import { Button, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { DesignElement } from '../../document/records.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { changeObjects, getCurrentPage } from '../session/objects.ts'
import { DesignSizeVariants } from './DesignSizeVariants.tsx'
import {
  findOverflowAndBrandProblems,
  fitTextObjectToBox,
  getBrandFontUpdater,
  getPrimaryColorUpdater,
} from './checks.ts'

/** Lists problems on the current page of the design, and offers to fix some of them. */
export function DesignChecks() {
  const { page, brand } = useOpenDesignState((state) => ({
    page: getCurrentPage(state),
    brand: state.document?.brand,
  }))
  if (!page) return null
  const { overflowing, offFont, offPalette, lacksLogo } = findOverflowAndBrandProblems(page, brand)
  return (
    <Section title="Design checks & coordinated sizes">
      <h4>Review this artboard</h4>
      <ul className="qv-design-checks">
        <li>
          {overflowing.length > 0
            ? `${formatCountWithNoun(overflowing.length, 'text box', 'text boxes')} overflow: ${overflowing.map(({ name }) => name).join(', ')}`
            : 'No vertical text overflow detected.'}
        </li>
        {brand ? (
          <>
            <li>
              {offFont.length > 0
                ? `${formatCountWithNoun(offFont.length, 'text object')} use fonts outside ${brand.name}.`
                : 'Fonts match the applied brand.'}
            </li>
            <li>
              {offPalette.length > 0
                ? `${formatCountWithNoun(offPalette.length, 'object color')} are outside the brand palette.`
                : 'Object colors match the palette.'}
            </li>
          </>
        ) : (
          <li>Apply a brand kit for palette and font checks.</li>
        )}
        {lacksLogo && <li>The brand logo has not been placed on this artboard.</li>}
      </ul>
      <Toolbar>
        <FixButton
          label="Fit overflowing unlocked text"
          objects={overflowing}
          fixObject={fitTextObjectToBox}
        />
        <FixButton
          label="Use brand fonts"
          objects={offFont}
          fixObject={brand && getBrandFontUpdater(brand)}
        />
        <FixButton
          label="Use primary brand color"
          objects={offPalette}
          fixObject={brand && getPrimaryColorUpdater(brand)}
        />
      </Toolbar>
      <HintText>
        These checks cover text fit, fonts and colors. Review meaning, contrast, print resolution
        and brand rules with Quorvin before sharing.
      </HintText>
      <DesignSizeVariants />
    </Section>
  )
}

interface FixButtonProps {
  label: string
  /** The objects that have this problem. */
  objects: readonly DesignElement[]
  /** Missing if there is no brand, or if it doesn't define what the fix needs. */
  fixObject: ((object: DesignElement) => DesignElement) | null | undefined
}

function FixButton({ label, objects, fixObject }: FixButtonProps) {
  const { design } = useStudio()
  const readOnly = useOpenDesignState((state) => state.readOnly)
  const areAllLocked = objects.every(({ locked }) => locked)
  return (
    <Button
      size="small"
      disabled={readOnly || !fixObject || areAllLocked}
      onClick={() =>
        fixObject && changeObjects(design, fixObject, { ids: objects.map(({ id }) => id) })
      }
    >
      {label}
    </Button>
  )
}
