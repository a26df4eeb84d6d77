import { useEffect } from 'react'
import { getPages } from '../document/pages.ts'
import type { CreativeDocument } from '../document/records.ts'
import { useCreativeWorkspace } from '../items/useCreativeWorkspace.ts'
import { useOpenDesignState, useStudio } from '../panel/useStudio.ts'
import { loadCreativeFont } from '../render/fonts.ts'

/**
 * Loads the web fonts of the open design. Until they have loaded, the browser displays fallbacks.
 */
export function useLoadDesignFonts(): void {
  // This stays the same array until the fonts change, so the effect can depend on it.
  const families = useOpenDesignState(({ document }) =>
    document ? getUsedFontFamilies(document) : [],
  )
  const { data } = useCreativeWorkspace()
  const { design } = useStudio()
  useEffect(() => {
    let isUnmounted = false
    const loads = families.map((family) => loadCreativeFont(family, data?.fonts ?? []))
    void Promise.allSettled(loads).then((results) => {
      if (!isUnmounted) design.setFontMissing(results.some(({ status }) => status === 'rejected'))
    })
    return () => {
      isUnmounted = true
    }
  }, [design, families, data])
}

const getUsedFontFamilies = (document: CreativeDocument): string[] => [
  ...new Set(
    getPages(document).flatMap(({ elements }) =>
      elements.flatMap((element) => (element.type === 'text' && element.font) || []),
    ),
  ),
]
