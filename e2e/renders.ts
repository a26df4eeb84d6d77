import type { Page } from '@playwright/test'

/**
 * The properties of a fiber that are needed to count renders. Fibers are React's internal tree of
 * components, which it passes to its developer tools.
 */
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

/** Starts recording renders for `getRenders`. Call it before the page opens. */
export const watchRenders = (page: Page) =>
  page.addInitScript(() => {
    const PERFORMED_WORK = 1
    window.qvRenders = []
    const recordRender = (fiber: Fiber) => {
      let host = fiber.return
      while (host && !(host.stateNode instanceof Element)) host = host.return
      // Skip the icon button itself, and use the element around it.
      const element = (host?.stateNode as Element | undefined)?.closest(
        '[data-index], [class]:not(.qv-icon-action)',
      )
      const row = element?.closest('[data-index]')?.getAttribute('data-index')
      window.qvRenders.push(row ? `row ${row}` : (element?.classList[0] ?? 'page'))
    }
    const visitFiber = (fiber: Fiber) => {
      const isComponent = !(fiber.stateNode instanceof Node)
      if (isComponent && fiber.flags & PERFORMED_WORK) recordRender(fiber)
      // A fiber that hasn't re-rendered still has the same children.
      if (fiber.child === fiber.alternate?.child) return
      for (let child = fiber.child; child; child = child.sibling) visitFiber(child)
    }
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount: () => {},
        onCommitFiberRoot: (_id: number, root: { current: Fiber }) => visitFiber(root.current),
      },
    })
  })

/** Returns the number of elements in the page, after all requests have ended. */
export async function countNodes(page: Page): Promise<number> {
  await page.waitForLoadState('networkidle')
  return page.evaluate(() => document.querySelectorAll('*').length)
}

/**
 * Runs the action and returns where components have rendered in the meantime: `row 3` for the row
 * with index 3 in a list, otherwise the class of the element around the component.
 */
export async function getRenders(page: Page, action: () => Promise<void>): Promise<string[]> {
  // Responses to pending requests would cause other renders.
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => (window.qvRenders = []))
  await action()
  return page.evaluate(() => window.qvRenders)
}
