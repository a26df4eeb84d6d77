import { useEffect, useState, type ComponentType, type ReactNode } from 'react'

/**
 * A piece whose code comes when it is first drawn, for charts, maps and the like:
 * `const Chart = lazyPiece(() => import('./Chart.tsx'), () => <Skeleton />)`. Suspense would hold
 * back what comes after it for a third of a second.
 */
export function lazyPiece<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  whileLoading: (props: Props) => ReactNode,
): ComponentType<Props> {
  let loaded: ComponentType<Props> | null = null
  return function LazyPiece(props) {
    const [Piece, setPiece] = useState(() => loaded)
    useEffect(() => {
      if (loaded) return
      load().then(
        (module) => {
          loaded = module.default
          setPiece(() => loaded)
        },
        // What stands in for it stays; the next one to be drawn tries again.
        () => {},
      )
    }, [])
    return Piece ? <Piece {...props} /> : whileLoading(props)
  }
}
