import type { Page } from '@playwright/test'

/**
 * The properties of React's fibers that are needed to count renders. React passes fibers to its
 * developer tools.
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

/** Has to be called before the page opens, so that `getRenders` can count. */
export const watchRenders = (page: Page) =>
  page.addInitScript(() => {
    const PERFORMED_WORK = 1
    window.qvRenders = []
    const recordRender = (fiber: Fiber) => {
      let host = fiber.return
      while (host && !(host.stateNode instanceof Element)) host = host.return
      // An icon is counted for the element around its button.
      const element = (host?.stateNode as Element | undefined)?.closest(
        '[data-index], [class]:not(.qv-icon-action)',
      )
      const row = element?.closest('[data-index]')?.getAttribute('data-index')
      window.qvRenders.push(row ? `row ${row}` : (element?.classList[0] ?? 'page'))
    }
    const visit = (fiber: Fiber) => {
      const isComponent = !(fiber.stateNode instanceof Node)
      if (isComponent && fiber.flags & PERFORMED_WORK) recordRender(fiber)
      // A fiber that hasn't re-rendered still has the same children.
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

/** Returns the number of elements in the page, after all requests have ended. */
export async function countNodes(page: Page): Promise<number> {
  await page.waitForLoadState('networkidle')
  return page.evaluate(() => document.querySelectorAll('*').length)
}

/**
 * Returns where components have rendered while `action` ran: `row 3` for the fourth row of a list,
 * otherwise a class name.
 */
export async function getRenders(page: Page, action: () => Promise<void>): Promise<string[]> {
  // Responses to pending requests would cause other renders.
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => (window.qvRenders = []))
  await action()
  return page.evaluate(() => window.qvRenders)
}
