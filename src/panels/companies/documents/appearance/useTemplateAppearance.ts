import { useMemo, useState } from 'react'
import type { BrandKit, SavedItem } from '../../../../creatives/index.ts'
import { useActionRunner, useUnsavedWorkTracker } from '../../../../kit/data/index.ts'
import { getDocumentDesignWithDefaults, isDefaultDesignForNewTemplates } from '../page/design.ts'
import type { Design } from '../page/readDesign.ts'
import type { OpenTemplate } from '../records.ts'
import { MAX_ARTWORK_BYTES, saveTemplateAppearance, type ArtworkChange } from './appearance.ts'
import { applyBrandKitToDesign } from './designChanges.ts'

interface Draft {
  design: Design
  /**
   * Whether new document templates should start with this appearance. Undefined until the user
   * changes the checkbox.
   */
  isDefault?: boolean | undefined
  /**
   * Brand kit whose colors and fonts were applied. Saving also copies its rules and messaging to
   * the template.
   */
  brandKit?: SavedItem<BrandKit> | undefined
}

export type Appearance = ReturnType<typeof useTemplateAppearance>

/** Props of the components that each edit a part of a template's design. */
export interface DesignControlsProps {
  design: Design
  onChange: Appearance['changeDesign']
}

/**
 * Holds the unsaved changes to a document template's appearance. The settings and the displayed
 * page share them.
 */
export function useTemplateAppearance(
  companyId: number,
  template: OpenTemplate,
  replaceTemplate: (template: OpenTemplate) => void,
) {
  const { blocks } = template
  const savedDesign = useMemo(() => getDocumentDesignWithDefaults(blocks), [blocks])
  const [draft, setDraft] = useState<Draft | null>(null)
  /**
   * Whether saving also copies the logo of the brand kit to the template. This isn't part of the
   * draft, because changing it alone doesn't count as an unsaved change.
   */
  const [withLogo, setWithLogo] = useState(true)
  const action = useActionRunner()
  const unsaved = useUnsavedWorkTracker(draft)
  const design = draft?.design ?? savedDesign
  const wasDefault = isDefaultDesignForNewTemplates(template)
  const changeDraft = (getChanges: (currentDesign: Design) => Partial<Draft>) =>
    setDraft((current) => {
      const currentDesign = current?.design ?? savedDesign
      return { ...current, design: currentDesign, ...getChanges(currentDesign) }
    })

  return {
    design,
    isDefault: draft?.isDefault ?? wasDefault,
    dirty: draft !== null,
    saving: action.busy,
    action,
    confirmDiscard: (go: () => void) =>
      unsaved.confirmDiscard(go, 'Discard unsaved appearance changes?'),
    discard: () => setDraft(null),
    /** Changes some fields of the design. Fields that are set to undefined are removed. */
    changeDesign: (fields: { [Name in keyof Design]: Design[Name] | undefined }) =>
      changeDraft((currentDesign) => {
        const all = Object.entries({ ...currentDesign, ...fields })
        const design = Object.fromEntries(all.filter(([, value]) => value !== undefined)) as Design
        return { design }
      }),
    setDefault: (isDefault: boolean) => changeDraft(() => ({ isDefault })),
    brand: draft?.brandKit,
    /**
     * Shows the template with the colors and fonts of a brand kit. Saving also copies the kit's
     * rules and messaging.
     */
    previewBrand: (brandKit: SavedItem<BrandKit>) =>
      changeDraft((currentDesign) => ({
        design: applyBrandKitToDesign(currentDesign, brandKit.data),
        brandKit,
      })),
    withLogo,
    setWithLogo,
    /**
     * Saves the template's whole appearance. `artwork` is a change to one of its images, if there
     * is one.
     */
    save: (artwork?: ArtworkChange) =>
      action.run('save', async () => {
        if (artwork && 'file' in artwork.fields && artwork.fields.file.size > MAX_ARTWORK_BYTES)
          throw new Error('Choose a PNG, JPEG or WebP image up to 3 MB.')
        const { isDefault, brandKit } = draft ?? {}
        if (artwork && brandKit)
          throw new Error('Save the selected brand first, then change individual artwork.')
        const changes = { isDefault, artwork, brand: brandKit && { kit: brandKit, withLogo } }
        replaceTemplate(
          await unsaved.trackSave(() =>
            saveTemplateAppearance(companyId, template.id, design, changes),
          ),
        )
        setDraft((current) => (current === draft ? null : current))
      }),
  }
}
