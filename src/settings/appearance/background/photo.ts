import { createHttpClient } from '../../../lib/http.ts'
import { dictionary, type Read, object, text } from '../../../lib/read.ts'
import {
  CHAT_BACKGROUND_FIELDS,
  emptyChatBackground,
  type OverridesPatch,
  type ThemeOverrides,
} from './background.ts'

const request = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Upload failed',
})

const readThemeResponse = object({ theme_overrides: dictionary(text) })

/**
 * Uploads a photo and immediately applies it as the chat background. Returns the resulting changes
 * of the theme.
 */
export async function uploadChatBackground(
  photo: File,
  overrides: ThemeOverrides | null,
): Promise<OverridesPatch> {
  const { chat_bg_position, chat_bg_size, chat_bg_repeat, _chat_bg_opacity } = overrides ?? {}
  const form = new FormData()
  form.append('background', photo)
  form.append('background_position', chat_bg_position || 'center')
  // For an upload, tiling is one of the sizes.
  form.append('background_size', chat_bg_repeat === 'repeat' ? 'tile' : chat_bg_size || 'cover')
  form.append('background_opacity', _chat_bg_opacity || '30')
  return getChatBackgroundPatch(
    await request('/api/account-settings/upload-background', {
      method: 'POST',
      form,
      read: readThemeResponse,
    }),
  )
}

export const removeChatBackground = async (): Promise<OverridesPatch> =>
  getChatBackgroundPatch(
    await request('/api/account-settings/background', {
      method: 'DELETE',
      read: readThemeResponse,
      fallbackMessage: 'Remove failed',
    }),
  )

/**
 * Returns only the background from the response. Other changes to the theme may not be saved yet
 * and must be kept.
 */
const getChatBackgroundPatch = ({
  theme_overrides: stored,
}: Read<typeof readThemeResponse>): OverridesPatch => ({
  ...emptyChatBackground(),
  ...Object.fromEntries(
    Object.entries(stored).filter(([field]) => CHAT_BACKGROUND_FIELDS.some((it) => it === field)),
  ),
})
