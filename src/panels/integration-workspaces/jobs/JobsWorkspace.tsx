import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getJobsWorkspaceConfig, type JobsProvider } from './jobs.ts'

/** Panel with the saved records of a connected Jira or JobNimbus account. */
export default function JobsWorkspace(props: WorkspaceProps & { provider: JobsProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => getJobsWorkspaceConfig(provider))
  return <RecordsWorkspace {...rest} config={config} />
}
