import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getProviderWorkspaceConfig } from './getProviderWorkspaceConfig.ts'
import type { ListProvider } from './services.ts'

/**
 * Panel with the saved records of a connected HubSpot, Zoho CRM, Jobber, Google Drive, Dropbox,
 * Slack, Teams or Confluence account.
 */
export default function ProviderWorkspace(props: WorkspaceProps & { provider: ListProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => getProviderWorkspaceConfig(provider))
  return <RecordsWorkspace {...rest} config={config} />
}
