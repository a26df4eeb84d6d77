/*
 * Shows one button per animation style, each with a preview of the selected page in that style.
 * The page comes from `useAnimationScenes`, and a click just reports the chosen preset through
 * `onChange`, so the document itself isn't changed here.
 */
import { useMemo } from 'react'
import type { PageAnimation } from '../../document/records.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { AnimationPreviewPlayer } from '../../render/AnimationPreviewPlayer.tsx'
import { getPageAnimation } from './changes.ts'
import { useAnimationScenes } from './useAnimationScenes.ts'
import type { ChangeOptions } from '../session/designState.ts'

export const PRESETS = { subtle: 'Subtle', editorial: 'Editorial', energetic: 'Energetic' } as const

export interface PageAnimationProps {
  onChange: (part: Partial<PageAnimation>, options?: ChangeOptions) => void
}

/** Previews the page in each animation style. Clicking a preview applies the style. */
export const PageStyles = ({ onChange }: PageAnimationProps) => (
  <CreativeTaskStep
    number={1}
    title="Choose a page style"
    hint="A quick starting point for the whole page"
    open
  >
    <div className="qv-animation-styles">
      {Object.entries(PRESETS).map(([preset, label]) => (
        <AnimationPresetCard
          key={preset}
          preset={preset as keyof typeof PRESETS}
          label={label}
          onChange={onChange}
        />
      ))}
    </div>
  </CreativeTaskStep>
)

interface PresetCardProps extends PageAnimationProps {
  preset: keyof typeof PRESETS
  label: string
}

function AnimationPresetCard({ preset, label, onChange }: PresetCardProps) {
  const { document, page, readOnly } = useAnimationScenes()
  // Builds a document with just the selected page: `pages` is dropped so that the player gets no
  // further scenes, and the page's fields replace those of the first page. Only `preset` is
  // overridden, so the preview keeps the page's other animation settings.
  const pageDocument = useMemo(() => {
    const { pages: _pages, ...firstPage } = document
    return { ...firstPage, ...page, animation: { ...getPageAnimation(page), preset } }
  }, [document, page, preset])
  // `aria-pressed` looks at the page's own animation, so no style is pressed while the page has
  // none.
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={page.animation?.preset === preset}
      disabled={readOnly}
      onClick={() => onChange({ preset })}
    >
      <AnimationPreviewPlayer document={pageDocument} />
      <span>{label}</span>
    </button>
  )
}
