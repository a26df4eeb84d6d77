import type { SessionData } from '../../lib/session.ts'

type DriveConfig = NonNullable<SessionData['driveConfig']>

/**
 * Access rights that the app requests for Google Drive: only for files that the user selects for
 * this app.
 */
const SCOPE = 'https://www.googleapis.com/auth/drive.file'

/** The parts of Google's scripts that are used here. */
interface GoogleApi {
  accounts: { oauth2: { initTokenClient(options: TokenOptions): TokenClient } }
  picker: {
    DocsView: new (id?: string) => PickerView
    PickerBuilder: new () => PickerBuilder
    ViewId: { DOCS: string }
    DocsViewMode: { LIST: string }
    Feature: { MULTISELECT_ENABLED: string }
    Action: { PICKED: string }
  }
}

interface TokenOptions {
  client_id: string
  scope: string
  callback: (answer: { access_token?: string; error?: string }) => void
}

interface TokenClient {
  requestAccessToken(options: { prompt: '' }): void
}

interface PickerView {
  setIncludeFolders(include: boolean): this
  setSelectFolderEnabled(enabled: boolean): this
  setOwnedByMe(owned: boolean): this
  setMode(mode: string): this
  setLabel(label: string): this
}

interface PickerBuilder {
  setTitle(title: string): this
  enableFeature(feature: string): this
  addView(view: PickerView): this
  setOAuthToken(token: string): this
  setDeveloperKey(key: string): this
  setAppId(id: string): this
  setSize(width: number, height: number): this
  setCallback(callback: (event: { action: string; docs?: DriveDocument[] }) => void): this
  build(): { setVisible(visible: boolean): void }
}

export interface DriveDocument {
  id: string
  name: string
  mimeType: string
  iconUrl?: string
  url?: string
  parentId?: string
}

declare global {
  interface Window {
    google?: Partial<GoogleApi>
  }
}

/**
 * Requests an access token for the user's Google Drive. The user is only asked if Google needs
 * their consent. Rejects with Google's response if there is no token.
 */
export const requestDriveToken = (
  { oauth2 }: GoogleApi['accounts'],
  { clientId }: DriveConfig,
): Promise<string> =>
  new Promise((resolve, reject) => {
    const callback: TokenOptions['callback'] = (response) =>
      response.access_token && !response.error ? resolve(response.access_token) : reject(response)
    oauth2
      .initTokenClient({ client_id: clientId, scope: SCOPE, callback })
      .requestAccessToken({ prompt: '' })
  })

/** Shows Google's own file picker. `onPicked` receives the files that the user has selected. */
export function showDrivePicker(
  picker: GoogleApi['picker'],
  { apiKey, projectNumber }: DriveConfig,
  token: string,
  onPicked: (documents: DriveDocument[]) => void,
): void {
  const createFileListView = () =>
    new picker.DocsView(picker.ViewId.DOCS)
      .setMode(picker.DocsViewMode.LIST)
      .setIncludeFolders(true)
      .setSelectFolderEnabled(false)
  new picker.PickerBuilder()
    .setTitle('Select files for Quorvin')
    .enableFeature(picker.Feature.MULTISELECT_ENABLED)
    .addView(createFileListView().setOwnedByMe(true))
    .addView(createFileListView().setOwnedByMe(false).setLabel('Shared with me'))
    .setOAuthToken(token)
    .setDeveloperKey(apiKey)
    .setAppId(projectNumber)
    .setSize(700, 550)
    .setCallback(({ action, docs = [] }) => {
      if (action === picker.Action.PICKED) onPicked(docs)
    })
    .build()
    .setVisible(true)
}
