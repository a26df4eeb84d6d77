import {
  Button,
  Notice,
  ProgressBar,
  SelectField,
  TextField,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { REPORT_WELCOME } from '../intro.ts'
import { isReportPending } from '../state.ts'
import { useMarketState, useMarket } from '../useMarket.ts'
import { hasReportLocation, PURPOSES, type ReportForm } from './report.ts'
import { MarketReportView } from './MarketReportView.tsx'

/** Shows the form for requesting a report about a place, or the finished report. */
export function MarketReportTab() {
  const report = useMarketState(({ reports }) => reports.visibleReport)
  const error = useMarketState(({ reports }) => reports.error)
  const isWaiting = useMarketState(isReportPending)
  const errorNotice = error && <Notice tone="error">{error}</Notice>
  if (report)
    return (
      <>
        {errorNotice}
        <MarketReportView report={report} />
      </>
    )
  return (
    <>
      <MarketReportForm isWaiting={isWaiting} />
      {errorNotice}
      {isWaiting && <MarketReportProgress />}
      {!isWaiting && !error && <ToolWelcome content={REPORT_WELCOME} />}
    </>
  )
}

function MarketReportProgress() {
  const note = useMarketState(({ reports }) => reports.note)
  return (
    <div className="qv-market-progress" role="status">
      <div>
        <b>{note}</b>
        <ProgressBar label="Market report" value={null} />
        <small>This typically takes 30-45 seconds. We’re pulling data from multiple sources.</small>
      </div>
    </div>
  )
}

function MarketReportForm({ isWaiting }: { isWaiting: boolean }) {
  const market = useMarket()
  const form = useMarketState(({ reports }) => reports.form)
  const purpose = PURPOSES.find(({ value }) => value === form.purpose)
  const getFieldProps = (name: Exclude<keyof ReportForm, 'purpose'>) => ({
    value: form[name],
    onChange: (value: string) => market.changeReportForm({ [name]: value }),
  })
  return (
    <form
      className="qv-market-directory"
      onSubmit={(event) => {
        event.preventDefault()
        void market.requestReport()
      }}
    >
      <SelectField
        label="Evaluation Purpose"
        assistantFieldName="locPurpose"
        value={form.purpose}
        onChange={(value) => market.changeReportForm({ purpose: value })}
        options={PURPOSES}
      />
      {purpose && 'nameLabel' in purpose && (
        <TextField
          label={purpose.nameLabel}
          placeholder={purpose.example}
          assistantFieldName="locBusinessName"
          {...getFieldProps('name')}
        />
      )}
      <TextField
        label="Address or Location"
        placeholder="e.g. 120 Harbor Street, Port Alder, WA"
        assistantFieldName="locAddress"
        {...getFieldProps('address')}
      />
      <TextField
        label="ZIP Code"
        placeholder="e.g. 98221"
        inputMode="numeric"
        maxLength={5}
        assistantFieldName="locZip"
        {...getFieldProps('zip')}
      />
      <TextField
        label="Business Type"
        placeholder="coffee shop, gym, dentist..."
        assistantFieldName="locBizType"
        {...getFieldProps('businessType')}
      />
      <div className="qv-field-wide">
        <Button
          type="submit"
          tone="primary"
          icon="pin"
          busy={isWaiting}
          // Don't disable the button while it's busy, because it would lose the focus.
          disabled={!isWaiting && !hasReportLocation(form)}
        >
          Generate Market Report
        </Button>
      </div>
    </form>
  )
}
