import type { Page } from '@playwright/test'

/** As far as counting needs it, what React tells developer tools about a component. */
interface Fiber {
  flags: number
  child: Fiber | null
  sibling: Fiber | null
  return: Fiber | null
  alternate: Fiber | null
  stateNode: unknown
}

declare global {
  interface Window {
    qvRenders: string[]
  }
}

/** Lets `rendersIn` count; call it before the page opens. */
export const watchRenders = (page: Page) =>
  page.addInitScript(() => {
    const PERFORMED_WORK = 1
    window.qvRenders = []
    const note = (fiber: Fiber) => {
      let host = fiber.return
      while (host && !(host.stateNode instanceof Element)) host = host.return
      // An icon belongs to what its button stands in.
      const place = (host?.stateNode as Element | undefined)?.closest(
        '[data-index], [class]:not(.qv-icon-action)',
      )
      const row = place?.closest('[data-index]')?.getAttribute('data-index')
      window.qvRenders.push(row ? `row ${row}` : (place?.classList[0] ?? 'page'))
    }
    const visit = (fiber: Fiber) => {
      const isComponent = !(fiber.stateNode instanceof Node)
      if (isComponent && fiber.flags & PERFORMED_WORK) note(fiber)
      // What hasn't rendered again shares its children with the last state.
      if (fiber.child === fiber.alternate?.child) return
      for (let child = fiber.child; child; child = child.sibling) visit(child)
    }
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount: () => {},
        onCommitFiberRoot: (_id: number, root: { current: Fiber }) => visit(root.current),
      },
    })
  })

/** How much the page holds, once it has all that it asks for. */
export async function countNodes(page: Page): Promise<number> {
  await page.waitForLoadState('networkidle')
  return page.evaluate(() => document.querySelectorAll('*').length)
}

/** Where components have rendered while `act` ran: `row 3` for the list's fourth row, else a class. */
export async function rendersIn(page: Page, act: () => Promise<void>): Promise<string[]> {
  // What the page still asks for would draw meanwhile.
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => (window.qvRenders = []))
  await act()
  return page.evaluate(() => window.qvRenders)
}
