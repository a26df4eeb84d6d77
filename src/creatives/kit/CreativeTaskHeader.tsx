import {
  Clapperboard,
  ClipboardList,
  Columns2,
  History,
  Image,
  MessageSquareText,
  MousePointerClick,
  Share2,
  StickyNote,
  type LucideIcon,
} from 'lucide-react'
import { HelpTrigger, useIsPhone } from '../../kit/ui/index.ts'
import type { SectionName } from '../designs/defineDesignStudioSection.ts'
import { CREATIVE_TASK_CONTENT } from './taskContent.ts'
import './task-header.css'

const ICONS: Readonly<Partial<Record<SectionName, LucideIcon>>> = {
  Animation: Clapperboard,
  Prototype: MousePointerClick,
  Review: MessageSquareText,
  Compare: Columns2,
  Assets: Image,
  Brief: ClipboardList,
  Notes: StickyNote,
  Connections: Share2,
  Versions: History,
}

/**
 * Explains what a section of the open design is for, at the top of the section. On phones, the
 * details are behind the "?" button.
 */
export function CreativeTaskHeader({ section }: { section: SectionName }) {
  const isPhone = useIsPhone()
  const content = CREATIVE_TASK_CONTENT[section]
  if (!content) return null
  const { title, copy, steps, help } = content
  const Icon = ICONS[section]
  const stepList = (
    <ol className="qv-task-steps">
      {steps.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
  )
  return (
    <header className="qv-task-header">
      {Icon && <Icon size={20} strokeWidth={1.8} aria-hidden="true" />}
      <div>
        <h3>
          {title}{' '}
          <HelpTrigger variant="assistant-help" title={title}>
            {isPhone && (
              <>
                <p>{copy}</p>
                {stepList}
              </>
            )}
            <p>{help}</p>
          </HelpTrigger>
        </h3>
        {!isPhone && <p>{copy}</p>}
      </div>
      {!isPhone && stepList}
    </header>
  )
}
