/*
 * Collects the font families used by text elements on all pages, requests each one, and records in
 * the design session whether any failed to load.
 */
import { useEffect } from 'react'
import { pagesOf } from '../document/pages.ts'
import type { CreativeDocument } from '../document/records.ts'
import { useWorkspace } from '../items/useItems.ts'
import { useDesign, useStudioCore } from '../panel/useStudio.ts'
import { loadCreativeFont } from '../render/fonts.ts'

/**
 * Loads the web fonts of the open design. Until they have loaded, the browser displays fallbacks.
 */
export function useDesignFonts(): void {
  const families = useDesign(({ document }) => (document ? familiesIn(document) : []))
  const { data } = useWorkspace()
  const { design } = useStudioCore()
  // Runs again when the families or the workspace's fonts change. With no families, the result is
  // `false`, which clears an earlier warning.
  useEffect(() => {
    // Set by the cleanup, so that a slow earlier run can't overwrite the result of a later one.
    let isGone = false
    const loads = families.map((family) => loadCreativeFont(family, data?.fonts ?? []))
    // `allSettled` waits for every font even if one fails, and doesn't reject itself.
    void Promise.allSettled(loads).then((results) => {
      if (!isGone) design.setLacksFont(results.some(({ status }) => status === 'rejected'))
    })
    return () => {
      isGone = true
    }
  }, [design, families, data])
}

/**
 * Elements that aren't text or have no font contribute an empty array, which `flatMap` drops.
 * Fonts A, B, A give A, B.
 */
const familiesIn = (document: CreativeDocument): string[] => [
  ...new Set(
    pagesOf(document).flatMap(({ elements }) =>
      elements.flatMap((element) => (element.type === 'text' && element.font) || []),
    ),
  ),
]
