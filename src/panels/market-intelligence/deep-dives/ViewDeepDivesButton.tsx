import { Button } from '../../../kit/ui/index.ts'
import { useMarket } from '../useMarket.ts'

/** Replaces the businesses of a saved list with the deep dives into them. */
export function ViewDeepDivesButton({ count, isPhone }: { count: number; isPhone: boolean }) {
  const market = useMarket()
  const name = `View Deep Dives (${count})`
  return (
    <Button
      tone="quiet"
      size="small"
      icon="chart"
      {...(isPhone && { 'aria-label': name })}
      onClick={() => market.changeCurrentSearchTab({ showsDeepDives: true })}
    >
      {isPhone ? count : name}
    </Button>
  )
}
