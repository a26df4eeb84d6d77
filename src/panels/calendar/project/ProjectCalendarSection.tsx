import { useState } from 'react'
import { Section } from '../../../kit/ui/index.ts'
import { CalendarScreens } from '../CalendarScreens.tsx'
import { useCalendarState } from '../useCalendarState.ts'

/** Collapsible section with the calendar of a project. */
export default function ProjectCalendarSection({ projectId }: { projectId: number }) {
  return Number.isInteger(projectId) && projectId > 0 ? (
    <CalendarSection key={projectId} projectId={projectId} />
  ) : null
}

function CalendarSection({ projectId }: { projectId: number }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Section
      title="Project calendar"
      icon="calendar"
      className="qv-project-calendar"
      hidesTitleFromAssistant
      mountOnOpen
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <ProjectCalendar projectId={projectId} isOpen={isOpen} />
    </Section>
  )
}

/** A separate component, so that nothing loads until the section is expanded for the first time. */
function ProjectCalendar(props: { projectId: number; isOpen: boolean }) {
  const calendar = useCalendarState(props)
  return (
    <div className="qv-panel-body qv-calendar-embedded qv-shape-container">
      <CalendarScreens calendar={calendar} />
    </div>
  )
}
