import { useEffect, useEffectEvent } from 'react'
import { Button, useToast } from '../../kit/ui/index.ts'
import { openReportOrShowError } from './runs/ResearchRunNotices.tsx'
import type { PanelNotice } from './state.ts'
import { useMarket, useMarketState } from './useMarket.ts'

/**
 * Shows messages as toasts. The actions of the panel can't show them themselves, so they store them
 * in its state with `showNotice`.
 */
export function NoticeToasts() {
  const market = useMarket()
  const notice = useMarketState((state) => state.notice)
  const toast = useToast(Infinity, 'Dismiss notice')
  const showToast = useEffectEvent(({ text, tone, reportId }: PanelNotice) =>
    toast(
      <div className="qv-market-run">
        <span>{text}</span>
        {reportId && (
          <Button tone="quiet" size="small" onClick={() => openReportOrShowError(market, reportId)}>
            Open saved report
          </Button>
        )}
      </div>,
      tone,
    ),
  )
  useEffect(() => {
    if (notice) showToast(notice)
  }, [notice])
  return null
}
