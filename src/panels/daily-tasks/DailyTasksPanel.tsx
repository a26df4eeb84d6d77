import type { PanelProps } from '../../kit/panels/index.ts'
import { useIsPhone } from '../../kit/ui/index.ts'
import { PhoneTasks } from './PhoneTasks.tsx'
import { useDailyTasks } from './useDailyTasks.ts'
import { WideTasks } from './WideTasks.tsx'
import './daily-tasks.css'

/** The user's task list for the day. The assistant can read and edit it, too. */
export default function DailyTasksPanel(props: PanelProps) {
  const panel = useDailyTasks()
  const Layout = useIsPhone() ? PhoneTasks : WideTasks
  return <Layout {...props} panel={panel} />
}
