import { useMemo, useState } from 'react'
import type { BrandKit, SavedItem } from '../../../../creatives/index.ts'
import { useAction, useUnsaved } from '../../../../kit/data/index.ts'
import { isBrandDefault, type Design } from '../page/design.ts'
import type { OpenTemplate } from '../records.ts'
import {
  ARTWORK_BYTES,
  saveAppearance,
  withBrand,
  workingDesign,
  type ArtworkChange,
} from './appearance.ts'

interface Draft {
  design: Design
  /** Undefined until the user changes the checkbox. */
  isDefault?: boolean | undefined
  /**
   * Brand kit whose colors and fonts were applied. Saving also copies its rules and messaging to
   * the template.
   */
  brand?: SavedItem<BrandKit> | undefined
}

export type Appearance = ReturnType<typeof useAppearance>

/** Unsaved appearance of a template, shared by its editor and its page. */
export function useAppearance(
  companyId: number,
  template: OpenTemplate,
  take: (template: OpenTemplate) => void,
) {
  const { blocks } = template
  const working = useMemo(() => workingDesign(blocks), [blocks])
  const [draft, setDraft] = useState<Draft | null>(null)
  /** Whether saving also copies the logo of the brand kit to the template. */
  const [withLogo, setWithLogo] = useState(true)
  const action = useAction()
  const unsaved = useUnsaved(draft)
  const design = draft?.design ?? working
  const wasDefault = isBrandDefault(template)

  return {
    design,
    isDefault: draft?.isDefault ?? wasDefault,
    dirty: draft !== null,
    saving: action.busy,
    action,
    confirmDiscard: (go: () => void) =>
      unsaved.confirmDiscard(go, 'Discard unsaved appearance changes?'),
    discard: () => setDraft(null),
    change: (fields: { [Name in keyof Design]: Design[Name] | undefined }) =>
      setDraft((now) => {
        const all = Object.entries({ ...(now?.design ?? working), ...fields })
        return {
          ...now,
          design: Object.fromEntries(all.filter(([, value]) => value !== undefined)) as Design,
        }
      }),
    setDefault: (isDefault: boolean) =>
      setDraft((now) => ({ ...now, design: now?.design ?? working, isDefault })),
    brand: draft?.brand,
    /** Previews the colors and fonts of a brand kit. Saving also copies its rules and messaging. */
    showBrand: (brand: SavedItem<BrandKit>) =>
      setDraft((now) => ({ ...now, design: withBrand(now?.design ?? working, brand.data), brand })),
    withLogo,
    setWithLogo,
    /**
     * Replaces the template with the version from a response, after artwork from Creatives was
     * applied.
     */
    take,
    /** Saves the whole appearance, including the change to an image if there is one. */
    save: (artwork?: ArtworkChange) =>
      action.run('save', async () => {
        if (artwork && 'file' in artwork.with && artwork.with.file.size > ARTWORK_BYTES)
          throw new Error('Choose a PNG, JPEG or WebP image up to 3 MB.')
        const { isDefault, brand } = draft ?? {}
        if (artwork && brand)
          throw new Error('Save the selected brand first, then change individual artwork.')
        const changes = { isDefault, artwork, brand: brand && { kit: brand, withLogo } }
        take(await unsaved.save(() => saveAppearance(companyId, template.id, design, changes)))
        setDraft((now) => (now === draft ? null : now))
      }),
  }
}
