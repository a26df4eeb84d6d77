import { expect, test } from './phone.ts'
import { getAssistantAnswers, sendMessage } from './user.ts'

test('in the phone app, messages from other members of a project appear immediately', async ({
  phone,
  page,
  service,
}) => {
  const receivedFrames: string[] = []
  page.on('websocket', (socket) =>
    socket.on('framereceived', ({ payload }) => receivedFrames.push(String(payload))),
  )
  await phone.startSignedIn()
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Harbor Street: order list', exact: true }).click()
  await expect(page.getByText('Chat Topic: "Harbor Street: order list".')).toBeAttached()
  const getSubscribedChannel = () => receivedFrames.join().match(/thread\.\d+/)?.[0]
  await expect.poll(getSubscribedChannel).toBeTruthy()

  const commonFields = { role: 'user', userName: 'Tom Okafor', createdAt: new Date().toISOString() }
  const publishMessage = (messageId: number, userId: number, message: string) =>
    service.publish(getSubscribedChannel() ?? '', 'new-message', {
      ...commonFields,
      messageId,
      userId,
      message,
    })
  await publishMessage(90_001, 11, 'My own words from another phone')
  await publishMessage(90_002, 12, 'The shingles are here.')
  await expect(page.locator('[data-qv-chat-role]').last()).toContainText('The shingles are here.')
  await expect(page.getByText('My own words')).toHaveCount(0)

  // The channel also delivers the assistant's answer, even before the request for it has ended. The
  // answer must not appear twice.
  await sendMessage(page, 'demo stream')
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
  await expect(getAssistantAnswers(page).last()).toContainText('The crew is on')
  await expect(getAssistantAnswers(page).filter({ hasText: 'The crew is on' })).toHaveCount(1)
})
