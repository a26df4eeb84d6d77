import { createClient } from '../../../lib/http.ts'
import {
  CHAT_BACKGROUND_FIELDS,
  emptyChatBackground,
  type OverridesPatch,
  type ThemeOverrides,
} from './background.ts'

const request = createClient({ errors: ['message', 'error'], fallback: 'Upload failed' })

/** Stores the photo and applies it at once; answers what changes in the theme. */
export async function uploadBackground(
  photo: File,
  overrides: ThemeOverrides | null,
): Promise<OverridesPatch> {
  const { chat_bg_position, chat_bg_size, chat_bg_repeat, _chat_bg_opacity } = overrides ?? {}
  const form = new FormData()
  form.append('background', photo)
  form.append('background_position', chat_bg_position || 'center')
  form.append('background_size', chat_bg_repeat === 'repeat' ? 'tile' : chat_bg_size || 'cover')
  form.append('background_opacity', _chat_bg_opacity || '30')
  return patchIn(await request('/api/account-settings/upload-background', { method: 'POST', form }))
}

export const removeBackground = async (): Promise<OverridesPatch> =>
  patchIn(
    await request('/api/account-settings/background', {
      method: 'DELETE',
      fallback: 'Remove failed',
    }),
  )

/** Only the background of the answer counts: the rest of the theme may be in the middle of a change. */
function patchIn({ theme_overrides: answered }: Record<string, unknown>): OverridesPatch {
  const stored = (answered ?? {}) as Record<string, unknown>
  const known = CHAT_BACKGROUND_FIELDS.filter((field) => typeof stored[field] === 'string')
  return {
    ...emptyChatBackground(),
    ...Object.fromEntries(known.map((field) => [field, stored[field] as string])),
  }
}
