import type { App } from '../state/app.ts'

/**
 * Opens the conversation that the address names, else the one that this tab had open last; whoever
 * has gone elsewhere meanwhile stays there.
 */
export async function showConversation({ chat }: App): Promise<void> {
  const address = new URL(location.href)
  const query = address.searchParams
  const named = Number(query.get('thread') ?? query.get('qa_thread_id'))
  const isNew = query.get('new') === '1'
  for (const parameter of ['thread', 'qa_thread_id', 'new']) query.delete(parameter)
  if (address.href !== location.href) history.replaceState(history.state, '', address)

  const { visit } = chat.getState()
  // The menu shows them; nothing else has to wait for them.
  void chat.loadFolders()
  void chat.loadProjects()
  await chat.threads.load()
  if (chat.getState().visit !== visit) return
  if (isNew) return chat.startNew()
  await (Number.isSafeInteger(named) && named > 0 ? chat.open(named) : chat.resume())
}
