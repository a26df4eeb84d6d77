import { useEffect, useLayoutEffect, useRef } from 'react'
import type { Fields } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'

interface VisibleTemplate {
  id: number
  name: string
}

const MAX_TEMPLATES = 30

/** Tells the assistant which design templates are visible. */
export function useTellAssistantAboutVisibleTemplates(
  facts: Fields & { template_view: string },
  visibleTemplates: readonly VisibleTemplate[],
): void {
  const { describeTab } = useStudio()
  const visibleRef = useRef(visibleTemplates)
  useLayoutEffect(() => {
    visibleRef.current = visibleTemplates
  })
  const factsJson = JSON.stringify({
    section: 'Templates',
    company_id: null,
    ...facts,
    copy_behavior:
      'Explicit copies. Company block edits and saved Creatives artboards do not automatically synchronize.',
  })
  useEffect(
    () =>
      describeTab('Templates', JSON.parse(factsJson) as Fields, () => ({
        visible_templates: visibleRef.current
          .slice(0, MAX_TEMPLATES)
          .map(({ id, name }) => ({ id, name })),
      })),
    [describeTab, factsJson],
  )
}
