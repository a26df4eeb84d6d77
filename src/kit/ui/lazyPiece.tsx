import { useEffect, useState, type ComponentType, type ReactNode } from 'react'

type LazyPiece<Props> = ComponentType<Props> & {
  /** Loads the code before the first render. Never rejects. */
  load(): Promise<void>
}

/**
 * A component whose code is loaded when it first renders, such as a chart or a map:
 * `const SalesChart = lazyPiece(() => import('./SalesChart.tsx'), () => <Skeleton />)`. Suspense
 * would delay the content after it by a third of a second. If the code can't be loaded, the user
 * isn't told. For content that the user is waiting for, use `lazyPart`, `lazyPanel` or
 * `lazyDialog`, or pass `ifFailed` to explain the problem and offer to try again.
 */
export function lazyPiece<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  /** `isAskedAgain` is true after a click on "Try again". */
  whileLoading: (props: Props, isAskedAgain: boolean) => ReactNode,
  ifFailed?: (retry: () => void, failure: unknown, props: Props) => ReactNode,
): LazyPiece<Props> {
  let loaded: ComponentType<Props> | null = null
  let failure: unknown
  const arrive = async () => {
    try {
      loaded ??= (await load()).default
    } catch (error) {
      failure = error
      // The placeholder stays, and the next component that is mounted tries again.
    }
  }
  function LazyPiece(props: Props) {
    const [Piece, setPiece] = useState(() => loaded)
    const [tries, setTries] = useState(1)
    const [failed, setFailed] = useState(0)
    useEffect(() => {
      void arrive().then(() => {
        setPiece(() => loaded)
        if (!loaded) setFailed(tries)
      })
    }, [tries])
    if (Piece) return <Piece {...props} />
    return ifFailed && failed === tries
      ? ifFailed(() => setTries(tries + 1), failure, props)
      : whileLoading(props, tries > 1)
  }
  return Object.assign(LazyPiece, { load: arrive })
}
