import type { Page } from '@playwright/test'

/**
 * Properties of React's internal tree nodes (“fibers”) that are needed to record renders. React
 * passes this tree to its developer tools.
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

/** Starts recording renders for `getReactRendersDuring`. Call it before the page opens. */
export const startRecordingComponentRenders = (page: Page) =>
  page.addInitScript(() => {
    const PERFORMED_WORK = 1
    window.qvRenders = []
    const recordRender = (fiber: Fiber) => {
      let host = fiber.return
      while (host && !(host.stateNode instanceof Element)) host = host.return
      // If the component has rendered an icon button, record the element around the button instead.
      const renderedElement = (host?.stateNode as Element | undefined)?.closest(
        '[data-index], [class]:not(.qv-icon-action)',
      )
      const row = renderedElement?.closest('[data-index]')?.getAttribute('data-index')
      window.qvRenders.push(row ? `row ${row}` : (renderedElement?.classList[0] ?? 'page'))
    }
    const recordRendersInTree = (fiber: Fiber) => {
      const isComponent = !(fiber.stateNode instanceof Node)
      if (isComponent && fiber.flags & PERFORMED_WORK) recordRender(fiber)
      // If the children are unchanged, nothing below this fiber has rendered.
      if (fiber.child === fiber.alternate?.child) return
      for (let child = fiber.child; child; child = child.sibling) recordRendersInTree(child)
    }
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount: () => {},
        onCommitFiberRoot: (_id: number, root: { current: Fiber }) =>
          recordRendersInTree(root.current),
      },
    })
  })

/** Returns the number of elements in the page, after all requests have ended. */
export async function countElements(page: Page): Promise<number> {
  await page.waitForLoadState('networkidle')
  return page.evaluate(() => document.querySelectorAll('*').length)
}

/**
 * Runs the action and returns an entry for each component that has rendered: `row 3` for the row
 * with index 3 in a list, otherwise the class of the element around the component.
 */
export async function getReactRendersDuring(
  page: Page,
  action: () => Promise<void>,
): Promise<string[]> {
  // Wait for pending requests, because their responses would cause other renders.
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => (window.qvRenders = []))
  await action()
  return page.evaluate(() => window.qvRenders)
}
