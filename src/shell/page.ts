import { shell } from './state.ts'

/** Loads the app at another address of its own, also when only the part behind "#" differs. */
export function goTo(address: string): void {
  const target = new URL(address, location.href)
  const isSamePage = target.href.split('#')[0] === location.href.split('#')[0]
  shell.isLeaving = true
  location.assign(target)
  if (isSamePage && target.hash) location.reload()
}
