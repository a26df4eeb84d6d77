import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getJobsConfig, type JobsProvider } from './jobs.ts'

/** Panel with the saved records of a connected Jira or JobNimbus account. */
export default function JobsWorkspace(props: WorkspaceProps & { provider: JobsProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => getJobsConfig(provider))
  return <RecordsWorkspace {...rest} config={config} />
}
