import { useEffect, useLayoutEffect, useRef } from 'react'
import type { Fields } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'

interface ListedTemplate {
  id: number
  name: string
}

const MAX_TEMPLATES = 30

/** Tells the assistant about the saved templates that the user can choose from. */
export function useTellAssistantAboutTemplates(
  facts: Fields & { template_view: string },
  templates: readonly ListedTemplate[],
): void {
  const { describeTab } = useStudio()
  const latestTemplates = useRef(templates)
  useLayoutEffect(() => {
    latestTemplates.current = templates
  })
  // `facts` is a new object in each render. As text, it only runs the effect when a value changes.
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
        visible_templates: latestTemplates.current
          .slice(0, MAX_TEMPLATES)
          .map(({ id, name }) => ({ id, name })),
      })),
    [describeTab, factsJson],
  )
}
