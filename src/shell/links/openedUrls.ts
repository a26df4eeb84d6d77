import { sha256Hex } from '../session/proofKey.ts'

/*
 * Hosts go on reporting the address that started the app, also after a reload. The window's name
 * outlives reloads and an emptied storage, and ends with the web view: just like that address.
 */

export async function rememberOpened(url: string): Promise<void> {
  if (!(await wasOpened(url))) window.name = `${window.name} ${await sha256Hex(url)}`.trim()
}

export async function wasOpened(url: string): Promise<boolean> {
  return window.name.split(' ').includes(await sha256Hex(url))
}
