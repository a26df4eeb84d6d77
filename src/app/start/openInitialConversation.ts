import type { App } from '../state/app.ts'

/**
 * Opens the conversation that the URL names, or else the last one that was open in this tab.
 * Selects it before anything has loaded, so that a late response can't replace a conversation that
 * the user has opened in the meantime.
 */
export async function openInitialConversation({ chat }: App): Promise<void> {
  const address = new URL(location.href)
  const query = address.searchParams
  const requestedId = Number(query.get('thread') ?? query.get('qa_thread_id'))
  const isNew = query.get('new') === '1'
  for (const parameter of ['thread', 'qa_thread_id', 'new']) query.delete(parameter)
  if (address.href !== location.href) history.replaceState(history.state, '', address)

  // Don't wait for the folders and projects, because only the menu shows them.
  void chat.loadFolders()
  void chat.loadProjects()
  const threads = chat.threads.whenLoaded()
  if (isNew) chat.startNew()
  else
    await (Number.isSafeInteger(requestedId) && requestedId > 0
      ? chat.open(requestedId)
      : chat.resume())
  await threads
}
