import { createUuid } from '../../lib/ids.ts'
import {
  DOCUMENT_SCHEMA,
  type CreativeDocument,
  type DesignElement,
  type DesignPage,
} from './records.ts'

export const newCreativeDocument = (): CreativeDocument => ({
  schema: DOCUMENT_SCHEMA,
  title: 'Untitled design',
  width: 1080,
  height: 1080,
  background: '#ffffff',
  elements: [],
  brief: '',
  notes: '',
  company_id: null,
  project_id: null,
})

export const newElementId = createUuid

/** Returns all pages of a design. The document itself is the first one. */
export const getPages = (document: CreativeDocument): DesignPage[] => [
  document,
  ...(document.pages ?? []),
]

/** Returns the page of a design with this index, or the first page if there is none. */
export const getPage = (document: CreativeDocument, index: number): DesignPage =>
  (index > 0 && document.pages?.[index - 1]) || document

export function replacePage(
  document: CreativeDocument,
  pageIndex: number,
  page: DesignPage,
): CreativeDocument {
  if (pageIndex === 0) return { ...document, ...page }
  const pages = document.pages?.map((each, index) => (index === pageIndex - 1 ? page : each))
  return pages ? { ...document, pages } : document
}

/** Changes all pages of a document. */
export function mapPages(
  document: CreativeDocument,
  change: (page: DesignPage) => DesignPage,
): CreativeDocument {
  const changed = { ...document, ...change(document) }
  return document.pages ? { ...changed, pages: document.pages.map(change) } : changed
}

/**
 * Removes the line breaks that the service has calculated for a text object. They are outdated once
 * the object changes.
 */
export function clearTextLayout<Element extends DesignElement>(element: Element): Element {
  if (element.type !== 'text' || !('text_lines' in element || 'text_overflow' in element))
    return element
  const { text_lines: _lines, text_overflow: _overflow, ...rest } = element
  return rest as Element
}

/**
 * Copies objects of a design and gives them new IDs. The copies of grouped objects form a new
 * group.
 */
export function copyObjectsWithNewIds(objects: readonly DesignElement[]): DesignElement[] {
  const groups = new Map<string, string>()
  const getGroupIdForCopy = (originalGroupId: string) => {
    const group = groups.get(originalGroupId) ?? createUuid()
    groups.set(originalGroupId, group)
    return group
  }
  return objects.map((object) => ({
    ...object,
    id: newElementId(),
    ...(object.group_id && { group_id: getGroupIdForCopy(object.group_id) }),
  }))
}
