import { expect, test } from 'vitest'
import type { ChatMessage, FileMetadata } from '../records.ts'
import { mergeStoredIntoShownMessage } from './turnMessages.ts'

const createFileMetadata = (name: string, facts: Partial<FileMetadata> = {}): FileMetadata => ({
  name,
  type: 'image/png',
  size: 1,
  ...facts,
})
const createMessage = (attachments?: FileMetadata[]): ChatMessage => ({
  id: 'a',
  role: 'user',
  content: 'Look',
  storedId: null,
  created_at: '',
  ...(attachments && { attachments }),
})

test.each([
  ['names its files', [createFileMetadata('roof.png', { id: 7 })]],
  ['can’t name them yet', undefined],
])(
  'when the history %s, a message still shows both the photo that was delivered and the one that was lost',
  (_when, stored) => {
    const shown = createMessage([
      createFileMetadata('roof.png'),
      createFileMetadata('wall.png', { isLost: true }),
    ])
    const names = mergeStoredIntoShownMessage(shown, createMessage(stored)).attachments?.map(
      ({ name }) => name,
    )
    expect(names).toEqual(['roof.png', 'wall.png'])
  },
)
