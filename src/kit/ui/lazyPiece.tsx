import { useEffect, useState, type ComponentType, type ReactNode } from 'react'

type LazyPiece<Props> = ComponentType<Props> & {
  /** Asks for the code ahead of the first drawing; never rejects. */
  load(): Promise<void>
}

/**
 * A piece whose code comes when it is first drawn, for charts, maps and the like:
 * `const SalesChart = lazyPiece(() => import('./SalesChart.tsx'), () => <Skeleton />)`. Suspense
 * would hold back what comes after it for a third of a second. It may stay away unseen: what the user
 * waits for is a `lazyPart`, `lazyPanel` or `lazyDialog`, or says with `ifFailed` that its code didn't
 * come, and offers to try again.
 */
export function lazyPiece<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  /** `isAskedAgain` tells that the user has pressed "Try again". */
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
      // What stands in for it stays; the next one to be drawn tries again.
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
