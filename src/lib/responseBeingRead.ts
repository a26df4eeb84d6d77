import { isObjectWithFields } from './convertJsonValues.ts'
import {
  rememberReceivedFieldNames,
  warnAboutMissingFields,
  type ReceivedFields,
} from './missingFields.ts'
import type { Reader } from './read.ts'

interface ResponseBeingRead {
  /** Whether none of the records in an outermost list can be read. */
  hasUnreadableList: boolean
  receivedFields: ReceivedFields
}

/**
 * Null while a reader is used for other data. This is a global variable, because readers only
 * receive a value.
 */
let currentResponse: ResponseBeingRead | null = null

/**
 * Number of lists that contain the value being read. Unreadable lists within the items of another
 * list only affect their item, and not the whole response.
 */
let listDepth = 0

/**
 * Reads a whole response from `address`. Returns undefined if it can't be read, or if it is a list
 * of records and none of them can be read. Otherwise, such a list would look like an empty one.
 */
export function readResponseBody<Value>(
  read: Reader<Value>,
  body: unknown,
  address: string,
): Value | undefined {
  const response: ResponseBeingRead = { hasUnreadableList: false, receivedFields: new Map() }
  currentResponse = response
  listDepth = 0
  try {
    const result = read(body)
    return response.hasUnreadableList ? undefined : result
  } finally {
    currentResponse = null
    if (import.meta.env.MODE === 'development')
      warnAboutMissingFields(response.receivedFields, address)
  }
}

/**
 * Reads a list, and detects whether none of its records can be read. `readItem` returns an empty
 * array for an invalid item.
 */
export function readListItems<Item>(
  values: readonly unknown[],
  readItem: (value: unknown) => Item[],
): Item[] {
  listDepth += 1
  const items = values.flatMap(readItem)
  listDepth -= 1
  const isUnreadable = items.length === 0 && values.some(isObjectWithFields)
  if (currentResponse && listDepth === 0 && isUnreadable) currentResponse.hasUnreadableList = true
  return items
}

/** During development, remembers which of the expected fields the service has sent. */
export function rememberReceivedFields(expectedFields: object, fields: object): void {
  if (import.meta.env.MODE === 'development' && currentResponse)
    rememberReceivedFieldNames(currentResponse.receivedFields, expectedFields, fields)
}
