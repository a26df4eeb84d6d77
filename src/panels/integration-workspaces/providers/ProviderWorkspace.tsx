import { useState } from 'react'
import { FileIcon } from '../workspace/FileIcon.tsx'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getProviderWorkspaceConfig, type ListProvider } from './providers.ts'

/**
 * Panel with the saved records of a connected HubSpot, Zoho CRM, Jobber, Google Drive, Dropbox,
 * Slack, Teams or Confluence account.
 */
export default function ProviderWorkspace(props: WorkspaceProps & { provider: ListProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => {
    const baseConfig = getProviderWorkspaceConfig(provider)
    const hasFiles = provider === 'google_drive' || provider === 'dropbox'
    return hasFiles ? { ...baseConfig, icon: renderFileIcon } : baseConfig
  })
  return <RecordsWorkspace {...rest} config={config} />
}

const renderFileIcon = (record: Parameters<typeof FileIcon>[0]['record']) => (
  <FileIcon record={record} />
)
