import { sha256Hex } from '../session/proofKey.ts'

/* Hosts keep reporting the URL that launched the app, even after a reload. The opened URLs are
   stored in `window.name`, because that also survives reloads and cleared storage, and ends
   with the web view. */

export async function rememberOpened(url: string): Promise<void> {
  if (!(await wasOpened(url))) window.name = `${window.name} ${await sha256Hex(url)}`.trim()
}

export async function wasOpened(url: string): Promise<boolean> {
  return window.name.split(' ').includes(await sha256Hex(url))
}
