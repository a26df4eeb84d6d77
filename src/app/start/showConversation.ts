import type { App } from '../state/app.ts'

/**
 * Opens the conversation that the address names, else the one that this tab had open last. It is
 * open from the start, while its messages and the lists are on their way: nothing that comes late
 * takes the user elsewhere.
 */
export async function showConversation({ chat }: App): Promise<void> {
  const address = new URL(location.href)
  const query = address.searchParams
  const named = Number(query.get('thread') ?? query.get('qa_thread_id'))
  const isNew = query.get('new') === '1'
  for (const parameter of ['thread', 'qa_thread_id', 'new']) query.delete(parameter)
  if (address.href !== location.href) history.replaceState(history.state, '', address)

  // The menu shows them; nothing else has to wait for them.
  void chat.loadFolders()
  void chat.loadProjects()
  const threads = chat.threads.whenLoaded()
  if (isNew) chat.startNew()
  else await (Number.isSafeInteger(named) && named > 0 ? chat.open(named) : chat.resume())
  await threads
}
