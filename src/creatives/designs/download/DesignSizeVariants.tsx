import { useState } from 'react'
import { Button, CheckboxField, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { LIMITS } from '../../document/limits.ts'
import type { DesignPage } from '../../document/records.ts'
import { resizePage } from '../../geometry/resizePage.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { textOverflows } from '../../render/textFit.ts'
import { getCurrentPage } from '../session/objects.ts'

const COORDINATED_SIZES = [
  { label: 'Square', width: 1080, height: 1080 },
  { label: 'Portrait', width: 1080, height: 1350 },
  { label: 'Story', width: 1080, height: 1920 },
  { label: 'Landscape', width: 1920, height: 1080 },
  { label: 'US Letter', width: 816, height: 1056 },
  { label: 'A4', width: 794, height: 1123 },
] as const

/** Copies the current page to other formats, as additional pages of the design. */
export function DesignSizeVariants() {
  const { design } = useStudio()
  const { page, count, readOnly } = useOpenDesignState((state) => ({
    page: getCurrentPage(state),
    count: 1 + (state.document?.pages?.length ?? 0),
    readOnly: state.readOnly,
  }))
  const [chosen, setChosen] = useState<readonly string[]>([])
  const [variants, setVariants] = useState<readonly DesignPage[]>([])
  if (!page) return null
  const toggleSize = (label: string, isOn: boolean) => {
    setChosen(isOn ? [...chosen, label] : chosen.filter((each) => each !== label))
    setVariants([])
  }
  const createSizeVariants = () =>
    setVariants(
      COORDINATED_SIZES.filter(({ label }) => chosen.includes(label)).map(
        ({ label, width, height }) => resizePage(page, width, height, `${page.title} · ${label}`),
      ),
    )
  const addVariantsAsPages = () => {
    const { document } = design.getState()
    if (document) design.change({ ...document, pages: [...(document.pages ?? []), ...variants] })
    setVariants([])
    setChosen([])
  }
  return (
    <>
      <h4>Create coordinated sizes</h4>
      <p>
        Make draft artboards using this composition, copy, brand and artwork. Layouts scale to the
        new proportions; review wrapping and crop before saving.
      </p>
      <div className="qv-coordinated-sizes">
        {COORDINATED_SIZES.map(({ label }) => (
          <CheckboxField
            key={label}
            label={label}
            value={chosen.includes(label)}
            disabled={readOnly}
            onChange={(isOn) => toggleSize(label, isOn)}
          />
        ))}
      </div>
      {variants.length === 0 ? (
        <Button
          size="small"
          disabled={readOnly || chosen.length === 0 || count + chosen.length > LIMITS.pages}
          onClick={createSizeVariants}
        >
          Prepare variants
        </Button>
      ) : (
        <>
          <ul className="qv-design-checks">
            {variants.map((variant) => (
              <li key={variant.title}>
                {variant.title} · {variant.width} × {variant.height} ·{' '}
                {formatCountWithNoun(
                  variant.elements.filter(textOverflows).length,
                  'text overflow warning',
                )}
              </li>
            ))}
          </ul>
          <Toolbar>
            <Button
              size="small"
              tone="primary"
              disabled={readOnly || count + variants.length > LIMITS.pages}
              onClick={addVariantsAsPages}
            >
              Add these draft artboards
            </Button>
            <Button size="small" tone="quiet" onClick={() => setVariants([])}>
              Cancel
            </Button>
          </Toolbar>
        </>
      )}
      <HintText>A design can have up to {LIMITS.pages} artboards.</HintText>
    </>
  )
}
