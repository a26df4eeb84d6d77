import { isObjectWithFields } from './convertJsonValues.ts'
import {
  rememberReceivedFieldNames,
  warnAboutMissingFields,
  type ReceivedFields,
} from './missingFields.ts'
import type { Reader } from './read.ts'

/**
 * What the readers find out about the whole response. They only receive a value, so this is stored
 * in a global variable:
 *
 * 1. `readResponseBody` creates the object and calls the reader of the response.
 * 2. This reader calls others, and `readListItems` for each list. They change the object.
 * 3. `readResponseBody` checks the object and removes it.
 */
interface ResponseBeingRead {
  /** Number of lists that contain the value being read. */
  listDepth: number
  /**
   * Whether a list contains records, but none of them can be read. Lists within the items of another
   * list don't count, because they only affect their item.
   */
  hasUnreadableList: boolean
  receivedFields: ReceivedFields
}

/** Null while a reader is used for other data. */
let currentResponse: ResponseBeingRead | null = null

/**
 * Reads a whole response from `address`. Returns undefined if it can't be read, or if it is a list
 * of records and none of them can be read. Otherwise, such a list would look like an empty one.
 */
export function readResponseBody<Value>(
  read: Reader<Value>,
  body: unknown,
  address: string,
): Value | undefined {
  const response: ResponseBeingRead = {
    listDepth: 0,
    hasUnreadableList: false,
    receivedFields: new Map(),
  }
  currentResponse = response
  try {
    const result = read(body)
    return response.hasUnreadableList ? undefined : result
  } finally {
    currentResponse = null
    if (import.meta.env.MODE === 'development')
      warnAboutMissingFields(response.receivedFields, address)
  }
}

/** Reads a list. Leaves out the items for which `readItem` returns undefined. */
export function readListItems<Item>(
  values: readonly unknown[],
  readItem: (value: unknown) => Item | undefined,
): Item[] {
  const response = currentResponse
  if (response) response.listDepth++
  const items = values.map(readItem).filter((item) => item !== undefined)
  if (response) response.listDepth--
  if (response?.listDepth === 0 && items.length === 0 && values.some(isObjectWithFields))
    response.hasUnreadableList = true
  return items
}

/** During development, remembers which of the expected fields the service has sent. */
export function rememberReceivedFields(expectedFields: object, fields: object): void {
  if (import.meta.env.MODE === 'development' && currentResponse)
    rememberReceivedFieldNames(currentResponse.receivedFields, expectedFields, fields)
}
