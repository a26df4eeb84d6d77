import { Button, Section } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { loadBrandFonts } from '../brands/applyBrandToOpenDesign.ts'
import BrandKitPicker from '../brands/picker/BrandKitPicker.tsx'
import { NO_KIT } from '../brands/useSavedBrandKit.ts'
import type { BrandKit, ResolvedBrandAsset } from '../document/brand.ts'
import { readDesign } from '../document/readDesign.ts'
import type { CreativeDocument } from '../document/records.ts'
import { useFontCatalog } from '../kit/useFontCatalog.ts'
import { useStudio } from '../panel/useStudio.ts'
import { copyDocumentWithNewTitle } from './copyDocumentWithNewTitle.ts'
import type { TemplateActions } from './useTemplateActions.ts'

interface NextLayoutBrandSectionProps {
  /** The brand kit that is applied to new designs. */
  brand: BrandKit | undefined
  /** Called with the ID of a brand kit, or with `NO_KIT`. */
  onSelectKit: (id: number) => void
  startDesign: TemplateActions['startDesign']
}

/** Lets the user choose a brand kit for new designs, or start one from a design in a brand kit. */
export function NextLayoutBrandSection(props: NextLayoutBrandSectionProps) {
  const { brand, onSelectKit, startDesign } = props
  const { busy } = useStudio()
  const catalog = useFontCatalog()
  return (
    <Section
      className="qv-section-quiet"
      title="Brand for the next layout"
      hint={brand?.name ?? 'Same as the template'}
    >
      <BrandKitPicker
        actionLabel="Use for next layout"
        currentName={brand?.name}
        disabled={busy}
        onApply={async ({ id, data }) => {
          await loadBrandFonts(data, catalog)
          onSelectKit(id)
        }}
        onDesign={async (asset) => {
          await startDesign(await loadBrandDesignCopy(asset))
        }}
      />
      {brand && (
        <div>
          <Button size="small" tone="quiet" onClick={() => onSelectKit(NO_KIT)}>
            Use the template’s style
          </Button>
        </div>
      )}
    </Section>
  )
}

/**
 * Loads a saved design that a brand kit refers to. Throws if the design has changed since it was
 * added to the kit.
 */
async function loadBrandDesignCopy({
  design_id,
  revision,
}: ResolvedBrandAsset): Promise<CreativeDocument> {
  const design = design_id ? readDesign(await creativesApi(path`designs/${design_id}`)) : null
  if (!design || design.revision !== revision)
    throw new Error('This saved design changed. Update its reference in Brand Kits first.')
  return copyDocumentWithNewTitle(design.document)
}
