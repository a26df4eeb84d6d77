import { expect, test } from './app.ts'
import {
  answerBrowserDialogs,
  openToolFromMenu,
  clickButton,
  clickWithoutWaitingForResponse,
} from './user.ts'

test('a website visitor’s chat can be read, annotated and dismissed', async ({ page, service }) => {
  await page.goto('/')
  await openToolFromMenu(page, 'SALES & MARKETING', 'Website Chats')
  const list = page.getByRole('region', { name: 'Website Chats' })
  await expect(list.getByText('Preparing a summary…')).toBeVisible()
  await clickButton(list, /^Joan Milton/)
  await expect(page.locator('.qv-toasts').getByText('Joan Milton')).toBeAttached()

  const chat = page.getByRole('region', { name: 'Chat Transcript' })
  await expect(chat.getByText('No, but customers are getting wet.')).toBeVisible()
  const notes = chat.getByRole('textbox', { name: 'Admin Notes' })
  await notes.fill('Tom calls her at noon.')
  // The note is kept after a lost response, and leaving asks before discarding it.
  await service.stageResponse('POST /api/widget/conversations/*', { lose: true })
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByRole('alert')).toHaveText('Save failed')
  await notes.fill('Tom calls her at noon, at home.')
  const said = answerBrowserDialogs(page, 'no')
  await clickButton(chat, 'Back to Website Chats')
  expect(said).toEqual(['Discard unsaved Website Chat changes?'])
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByText('✓ Saved')).toBeVisible()

  // A colleague's note is shown before it is overwritten.
  const { data: chats } = await service.request<{ data: { id: number; visitor_name: string }[] }>(
    'GET /api/widget/conversations/list',
  )
  const joan = chats.find(({ visitor_name: name }) => name === 'Joan Milton')
  await notes.fill('Tom calls her at one.')
  await service.request(`POST /api/widget/conversations/${joan?.id}/notes`, {
    notes: 'She has called us.',
  })
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByRole('alert')).toContainText('“She has called us.”')
  await expect(notes).toHaveValue('Tom calls her at one.')
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByText('✓ Saved')).toBeVisible()
  await clickButton(chat, 'Back to Website Chats')

  const row = list.getByRole('listitem').filter({ hasText: 'Rita' })
  await row.hover()
  // These buttons all have the same name, but their group names the visitor.
  await clickButton(row.getByRole('group', { name: /Rita/ }), 'Dismiss')
  await service.stageResponse('DELETE /admin/widget/conversations/*', { hold: 'late' })
  await clickWithoutWaitingForResponse(row.getByRole('button', { name: 'Yes' }))
  // The row must disappear immediately. Otherwise the next row would move under the pointer when
  // the response arrives.
  await expect(row).toBeHidden()
  await service.release('late')
  await expect(row).toHaveCount(0)
  await expect(list.getByRole('listitem').filter({ hasText: 'Total' })).toContainText('59')
})

test('if saving a note on a visitor’s chat fails after the user has left the chat, the note is shown again', async ({
  page,
  service,
}) => {
  await page.goto('/?openWebsiteChats=1')
  const list = page.getByRole('region', { name: 'Website Chats' })
  const chat = page.getByRole('region', { name: 'Chat Transcript' })
  const notes = chat.getByRole('textbox', { name: 'Admin Notes' })
  await clickButton(list, /^Joan Milton/)
  await notes.fill('Tom calls her at noon.')
  await service.stageResponse('POST /api/widget/conversations/*', { hold: 'late', status: 500 })
  await clickButton(chat, 'Save Notes')
  await clickButton(chat, 'Back to Website Chats')
  await clickButton(list, /^Edwin Hale/)
  await expect(notes).toBeHidden()
  await service.release('late')
  await expect(notes).toHaveValue('Tom calls her at noon.')
  await expect(chat.getByRole('alert')).toBeVisible()
  await clickButton(chat, 'Save Notes')
  await clickButton(chat, 'Back to Website Chats')
  await clickButton(list, /^Edwin Hale/)
  await expect(notes).toHaveValue('')
})

test('the company can get code that embeds the website chat in its own pages', async ({
  page,
  service,
}) => {
  await service.stageResponse('POST /api/website-chat-settings/setup', { status: 500 })
  await page.goto('/?openWebsiteChats=1')
  const panel = page.getByRole('region', { name: 'Website Chats' })
  await clickButton(panel, 'Embed Code')
  await expect(panel.getByText('Widget key is being prepared.')).toBeVisible()
  await clickButton(panel, 'Retry')
  await expect(panel.getByText(/data-widget-key="wk_/)).toBeVisible()

  const websites = panel.getByRole('region', { name: 'Websites & businesses' })
  await expect(websites.getByText(/restore this website’s chat/)).toBeVisible()
  await websites.getByRole('textbox', { name: 'Website address' }).fill(' brightwater ')
  await clickButton(websites, 'Add website')
  await expect(websites.getByRole('alert')).toHaveText('Enter a full web address.')
  await websites.getByRole('textbox', { name: 'Website address' }).fill('shop.brightwater.example')
  const said = answerBrowserDialogs(page, 'no')
  await clickButton(panel, 'Embed Code')
  expect(said).toEqual(['Discard unsaved Website Chat changes?'])
  await clickButton(websites, 'Add website')
  await expect(panel.getByText('Website added.')).toBeVisible()
  await expect(websites.getByText('https://shop.brightwater.example')).toBeVisible()
})

test('if a colleague has cleared the notes on a visitor’s chat, new notes can still be saved', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openToolFromMenu(page, 'SALES & MARKETING', 'Website Chats')
  await clickButton(page.getByRole('region', { name: 'Website Chats' }), /^Joan Milton/)
  const chat = page.getByRole('region', { name: 'Chat Transcript' })
  const notes = chat.getByRole('textbox', { name: 'Admin Notes' })
  await notes.fill('Tom calls her.')
  await service.stageResponse('POST /api/widget/conversations/*', { hold: 'saving' })
  await clickButton(chat, 'Save Notes')
  await notes.fill('Tom calls her at noon.')
  await service.release('saving')
  const save = chat.getByRole('button', { name: 'Save Notes' })
  await expect(save).not.toHaveAttribute('aria-busy', 'true')

  const { data: chats } = await service.request<{ data: { id: number; visitor_name: string }[] }>(
    'GET /api/widget/conversations/list',
  )
  const joan = chats.find(({ visitor_name: name }) => name === 'Joan Milton')
  await service.request(`POST /api/widget/conversations/${joan?.id}/notes`, { notes: '' })
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByRole('alert')).toContainText(
    'Someone cleared these notes while you were writing.',
  )
  await clickButton(chat, 'Save Notes')
  await expect(chat.getByText('✓ Saved')).toBeVisible()
  const { conversation } = await service.request<{ conversation: { admin_notes: string } }>(
    `GET /api/widget/conversations/${joan?.id}/full`,
  )
  expect(conversation.admin_notes).toBe('Tom calls her at noon.')
})
