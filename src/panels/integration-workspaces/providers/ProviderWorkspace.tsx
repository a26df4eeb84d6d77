import { useState } from 'react'
import { FileIcon } from '../workspace/FileIcon.tsx'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { describeProvider, type ListProvider } from './providers.ts'

/** Workspace of HubSpot, Zoho CRM, Jobber, Google Drive, Dropbox, Slack, Teams or Confluence. */
export default function ProviderWorkspace(props: WorkspaceProps & { provider: ListProvider }) {
  const { provider, ...rest } = props
  const [description] = useState(() => {
    const baseDescription = describeProvider(provider)
    const hasFiles = provider === 'google_drive' || provider === 'dropbox'
    return hasFiles ? { ...baseDescription, icon: renderFileIcon } : baseDescription
  })
  return <RecordsWorkspace {...rest} description={description} />
}

const renderFileIcon = (record: Parameters<typeof FileIcon>[0]['record']) => (
  <FileIcon record={record} />
)
