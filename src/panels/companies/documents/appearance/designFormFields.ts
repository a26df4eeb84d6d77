import type { Design } from '../page/readDesign.ts'

type FormField = [name: string, value: string]

/**
 * Converts the design of a document to form fields, such as `paper`, `header[gap]` and
 * `typography[headings][size]`. Images are left out, because they are uploaded separately.
 */
export const getDesignFormFields = (design: Design): FormField[] =>
  (Object.keys(design) as (keyof Design)[]).flatMap((name) => {
    switch (name) {
      case 'header':
      case 'table_style':
        return getGroupFieldsOrEmptyMarker(name, design[name])
      case 'containers':
        return (['sections', 'header', 'footer'] as const).flatMap((container) =>
          getGroupFieldsOrEmptyMarker(`containers[${container}]`, design.containers?.[container]),
        )
      case 'typography':
        // The editor has no button to reset text styles, so these groups need no marker.
        return Object.entries(design.typography ?? {}).flatMap(([kind, style]) =>
          getGroupFields(`typography[${kind}]`, style),
        )
      default: {
        const value = design[name]
        // The other objects in a design are its images.
        const isImage = typeof value === 'object'
        return isImage || value === undefined ? [] : [[name, toFormValue(value)]]
      }
    }
  })

/**
 * Adds an `_empty` field to a group of settings without any fields, which tells the service to
 * clear the group. If the group was missing in the request, the service would keep its stored
 * values.
 */
function getGroupFieldsOrEmptyMarker(groupName: string, settings?: object): FormField[] {
  const fields = getGroupFields(groupName, settings)
  return fields.length > 0 ? fields : [[`${groupName}[_empty]`, '1']]
}

/** `settings` can be null for a stored text style that this editor doesn't know. */
const getGroupFields = (groupName: string, settings: object | null | undefined): FormField[] =>
  Object.entries(settings ?? {})
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [`${groupName}[${key}]`, toFormValue(value)])

export const toFormValue = (value: unknown): string =>
  typeof value === 'boolean' ? (value ? '1' : '0') : String(value)
