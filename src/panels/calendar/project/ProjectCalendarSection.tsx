import { useState } from 'react'
import { Section } from '../../../kit/ui/index.ts'
import { CalendarScreens } from '../CalendarScreens.tsx'
import { useCalendar } from '../useCalendar.ts'

interface SectionProps {
  projectId: number
  /** False while what holds it is closed. */
  active?: boolean
}

/** The calendar of one project, where the project is shown. */
export default function ProjectCalendarSection(props: SectionProps) {
  const { projectId } = props
  return Number.isInteger(projectId) && projectId > 0 ? <Block key={projectId} {...props} /> : null
}

function Block({ projectId, active = true }: SectionProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Section
      title="Project calendar"
      icon="calendar"
      className="qv-project-calendar"
      named={false}
      mountOnOpen
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <ProjectCalendar projectId={projectId} isOpen={active && isOpen} />
    </Section>
  )
}

function ProjectCalendar(props: { projectId: number; isOpen: boolean }) {
  const calendar = useCalendar(props)
  return (
    <div className="qv-panel-body qv-calendar-embedded qv-shape-container">
      <CalendarScreens calendar={calendar} />
    </div>
  )
}
