import type { Design } from '../page/design.ts'

/**
 * Converts the design of a document to form fields. Images are left out, because they are uploaded
 * separately.
 */
export function getDesignFormFields(design: Design): [string, string][] {
  return Object.entries(design).flatMap(([name, value]): [string, string][] => {
    switch (name) {
      case 'header':
      case 'table_style':
        return getFieldsOrEmptyMarker(name, toFormFields(name, value as object))
      case 'containers':
        return (['sections', 'header', 'footer'] as const).flatMap((scope) => {
          const field = `containers[${scope}]`
          return getFieldsOrEmptyMarker(
            field,
            toFormFields(field, design.containers?.[scope] ?? {}),
          )
        })
      case 'typography':
        return Object.entries(value as object).flatMap(([kind, style]) =>
          toFormFields(`typography[${kind}]`, (style ?? {}) as object),
        )
      default:
        return ['string', 'number', 'boolean'].includes(typeof value)
          ? [[name, toFormValue(value)]]
          : []
    }
  })
}

/**
 * Adds an `_empty` field to a group of settings without any fields, which tells the service to
 * clear the group. If the group was missing in the request, the service would keep its stored
 * values.
 */
const getFieldsOrEmptyMarker = (name: string, fields: [string, string][]): [string, string][] =>
  fields.length > 0 ? fields : [[`${name}[_empty]`, '1']]

const toFormFields = (groupName: string, record: object): [string, string][] =>
  Object.entries(record)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [`${groupName}[${key}]`, toFormValue(value)])

export const toFormValue = (value: unknown): string =>
  typeof value === 'boolean' ? (value ? '1' : '0') : String(value)
