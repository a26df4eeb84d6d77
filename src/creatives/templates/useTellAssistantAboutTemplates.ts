import { useEffect } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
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
  const getVisibleTemplates = useStableCallback(() => ({
    visible_templates: templates.slice(0, MAX_TEMPLATES).map(({ id, name }) => ({ id, name })),
  }))
  // `facts` is a new object in each render. Compare it as text, so that the effect only runs when a
  // value changes.
  const factsJson = JSON.stringify({
    section: 'Templates',
    company_id: null,
    ...facts,
    copy_behavior:
      'Explicit copies. Company block edits and saved Creatives artboards do not automatically synchronize.',
  })
  useEffect(() => {
    describeTab('Templates', JSON.parse(factsJson) as Fields, getVisibleTemplates)
  }, [describeTab, factsJson, getVisibleTemplates])
}
