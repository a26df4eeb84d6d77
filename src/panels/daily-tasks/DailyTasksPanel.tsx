import type { PanelProps } from '../../kit/panels/index.ts'
import { useIsPhone } from '../../kit/ui/index.ts'
import { TasksPhoneLayout } from './TasksPhoneLayout.tsx'
import { useDailyTasks } from './useDailyTasks.ts'
import { TasksWideLayout } from './TasksWideLayout.tsx'
import './daily-tasks.css'

/** The user's task list for the day. The assistant can read and edit it, too. */
export default function DailyTasksPanel(props: PanelProps) {
  const dailyTasks = useDailyTasks()
  const Layout = useIsPhone() ? TasksPhoneLayout : TasksWideLayout
  return <Layout {...props} dailyTasks={dailyTasks} />
}
