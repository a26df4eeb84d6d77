import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { describeJobs, type JobsProvider } from './jobs.ts'

/** Workspace of Jira or JobNimbus. */
export default function JobsWorkspace(props: WorkspaceProps & { provider: JobsProvider }) {
  const { provider, ...rest } = props
  const [description] = useState(() => describeJobs(provider))
  return <RecordsWorkspace {...rest} description={description} />
}
