/** The service writes amounts as numbers or as texts, and leaves out what nobody has filled in. */
export type Amount = number | string | null | undefined

interface MoneyStyle {
  currency?: string
  /** For figures that are read at a glance: "$1,235". */
  whole?: boolean
}

/** `formatMoney(1234.5)` is "$1,234.50". What is no number counts as nothing. */
export function formatMoney(amount: Amount, { currency = 'USD', whole }: MoneyStyle = {}): string {
  const value = readAmount(amount)
  const format = moneyFormat(currency, whole ? { maximumFractionDigits: 0 } : {})
  // Records from elsewhere may name a currency that is none.
  return format?.format(value) ?? `${value.toFixed(whole ? 0 : 2)} ${currency}`
}

/** The same for an amount in the smallest unit of its currency, such as cents. */
export function formatMinorUnits(units: number, currency = 'USD'): string {
  const digits = moneyFormat(currency)?.resolvedOptions().maximumFractionDigits ?? 2
  return formatMoney(units / 10 ** digits, { currency })
}

/** Adds amounts of one currency, cent by cent: binary fractions would not come out even. */
export const sumMoney = (amounts: readonly Amount[]): number =>
  amounts.reduce((cents: number, amount) => cents + Math.round(readAmount(amount) * 100), 0) / 100

function readAmount(amount: Amount): number {
  const value = Number(amount ?? 0)
  return Number.isFinite(value) ? value : 0
}

function moneyFormat(currency: string, digits: Intl.NumberFormatOptions = {}) {
  try {
    return new Intl.NumberFormat('en-US', { style: 'currency', currency, ...digits })
  } catch {
    return null
  }
}
