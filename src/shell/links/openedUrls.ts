import { sha256Hex } from '../session/proofKey.ts'

/*
 * The native host keeps reporting the URL that launched the app, even after a reload. So the opened
 * URLs are stored in `window.name`, which survives reloads and cleared storage, but not the end of
 * the web view.
 */

export async function rememberOpenedUrl(url: string): Promise<void> {
  if (!(await wasUrlOpened(url))) window.name = `${window.name} ${await sha256Hex(url)}`.trim()
}

export async function wasUrlOpened(url: string): Promise<boolean> {
  return window.name.split(' ').includes(await sha256Hex(url))
}
