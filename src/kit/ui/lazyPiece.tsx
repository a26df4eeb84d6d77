import { useEffect, useState, type ComponentType, type ReactNode } from 'react'

type LazyPiece<Props> = ComponentType<Props> & {
  /** Asks for the code ahead of the first drawing; never rejects. */
  load(): Promise<void>
}

/**
 * A piece whose code comes when it is first drawn, for charts, maps and the like:
 * `const Chart = lazyPiece(() => import('./Chart.tsx'), () => <Skeleton />)`. Suspense would hold
 * back what comes after it for a third of a second.
 */
export function lazyPiece<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  whileLoading: (props: Props) => ReactNode,
): LazyPiece<Props> {
  let loaded: ComponentType<Props> | null = null
  const arrive = async () => {
    try {
      loaded ??= (await load()).default
    } catch {
      // What stands in for it stays; the next one to be drawn tries again.
    }
  }
  function LazyPiece(props: Props) {
    const [Piece, setPiece] = useState(() => loaded)
    useEffect(() => {
      void arrive().then(() => setPiece(() => loaded))
    }, [])
    return Piece ? <Piece {...props} /> : whileLoading(props)
  }
  return Object.assign(LazyPiece, { load: arrive })
}
