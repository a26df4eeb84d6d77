/**
 * An amount of money from the service, which sends numbers or text, and leaves out amounts that
 * aren't filled in.
 */
export type Amount = number | string | null | undefined

interface MoneyStyle {
  currency?: string
  /**
   * The symbol of the currency, such as "€". Set it instead of `currency` if the currency's code is
   * unknown.
   */
  symbol?: string | undefined
  /**
   * Whether to show the code of the currency, for lists with several currencies: "USD 1,234.50".
   */
  withCode?: boolean
  /** Whether to round to whole units, such as dollars, for figures in an overview: "$1,235". */
  wholeUnits?: boolean
}

/**
 * Formats an amount with its currency: `formatMoney(1234.5)` is "$1,234.50". Invalid amounts count
 * as 0. The amount is rounded first to remove binary errors: 2.5 pieces at $19.99 would otherwise
 * be a cent too cheap.
 */
export function formatMoney(amount: Amount, style: MoneyStyle = {}): string {
  const { currency = 'USD', symbol, withCode, wholeUnits } = style
  const value = Number(toAmountOrZero(amount).toPrecision(15))
  const format = getMoneyFormatter(symbol === undefined ? currency : 'USD', {
    ...(wholeUnits && { maximumFractionDigits: 0 }),
    ...(withCode && { currencyDisplay: 'code' }),
  })
  if (!format) {
    // Imported records can contain a currency that the browser doesn't know. Show its code next to
    // the plain amount.
    const plainAmount = value.toFixed(wholeUnits ? 0 : 2)
    return withCode ? `${currency} ${plainAmount}` : `${plainAmount} ${currency}`
  }
  const parts = format.formatToParts(value).map((part) => {
    if (part.type === 'currency') return symbol ?? part.value
    return part.value.replace('\u00a0', ' ')
  })
  return parts.join('')
}

/**
 * Whether the browser knows the currency with this code. Imported records can contain invalid
 * codes, such as "XX".
 */
export const isCurrency = (code: string): boolean => getMoneyFormatter(code) !== null

/** Like `formatMoney`, for an amount in the smallest unit of its currency, such as cents. */
export function formatMinorUnitsAsMoney(units: number, currency = 'USD'): string {
  const digits = getMoneyFormatter(currency)?.resolvedOptions().maximumFractionDigits
  if (digits === undefined) return `${currency} ${units} minor units`
  return formatMoney(units / 10 ** digits, { currency })
}

/** Adds amounts of one currency in cents, because binary fractions cause rounding errors. */
export const sumMoney = (amounts: readonly Amount[]): number =>
  amounts.reduce((cents: number, amount) => cents + Math.round(toAmountOrZero(amount) * 100), 0) /
  100

function toAmountOrZero(amount: Amount): number {
  const value = Number(amount ?? 0)
  return Number.isFinite(value) ? value : 0
}

/**
 * The formatters for amounts of money, cached because creating one takes much longer than using it.
 */
const formats = new Map<string, Intl.NumberFormat | null>()

function getMoneyFormatter(currency: string, digitOptions: Intl.NumberFormatOptions = {}) {
  const key = JSON.stringify([currency, digitOptions])
  const cachedFormat = formats.get(key)
  if (cachedFormat !== undefined) return cachedFormat
  const format = createNumberFormatterOrNull({ style: 'currency', currency, ...digitOptions })
  formats.set(key, format)
  return format
}

function createNumberFormatterOrNull(options: Intl.NumberFormatOptions) {
  try {
    return new Intl.NumberFormat('en-US', options)
  } catch {
    return null
  }
}
