import { useEffect, useState, type ComponentType, type ReactNode } from 'react'

type LazyComponent<Props> = ComponentType<Props> & {
  /**
   * Preloads the component's code, so that it's available before the first render. Never rejects,
   * even if loading fails.
   */
  load(): Promise<void>
}

/**
 * A component whose code is loaded when it first renders, such as a chart or a map:
 * `const SalesChart = lazyComponent(() => import('./SalesChart.tsx'), () => <Skeleton />)`. It
 * doesn't use Suspense, which would delay the content after it by a third of a second.
 *
 * If the code can't be loaded, the placeholder stays. For content that the user is waiting for, use
 * `lazySection`, `lazyPanel` or `lazyDialog`, or pass `renderError` to explain the problem and
 * offer to try again.
 */
export function lazyComponent<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  /** `isRetry` is true after a click on "Try again". */
  renderPlaceholder: (props: Props, isRetry: boolean) => ReactNode,
  renderError?: (retry: () => void, failure: unknown, props: Props) => ReactNode,
): LazyComponent<Props> {
  let loaded: ComponentType<Props> | null = null
  let failure: unknown
  const loadComponentCode = async () => {
    try {
      loaded ??= (await load()).default
    } catch (error) {
      failure = error
      // Don't rethrow the error: the component displays the placeholder or `renderError`, and the
      // next one that is mounted tries again.
    }
  }
  function LazyLoadedComponent(props: Props) {
    const [LoadedComponent, setLoadedComponent] = useState(() => loaded)
    const [attempts, setAttempts] = useState(1)
    const [failedAttempt, setFailedAttempt] = useState(0)
    useEffect(() => {
      void loadComponentCode().then(() => {
        setLoadedComponent(() => loaded)
        if (!loaded) setFailedAttempt(attempts)
      })
    }, [attempts])
    if (LoadedComponent) return <LoadedComponent {...props} />
    return renderError && failedAttempt === attempts
      ? renderError(() => setAttempts(attempts + 1), failure, props)
      : renderPlaceholder(props, attempts > 1)
  }
  return Object.assign(LazyLoadedComponent, { load: loadComponentCode })
}
