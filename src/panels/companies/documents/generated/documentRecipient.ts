import { getBlockRecipient } from '../blocks/blocks.ts'
import type { DocumentBlock, OpenDocument, Recipient } from '../records.ts'

/**
 * Returns the recipient that is stored in the document's own fields. A "Prepared for" block can
 * override it: see `getBlockRecipient`. The name and email are stored twice, and `vars` takes
 * precedence.
 */
export const getDocumentRecipient = ({
  recipient_name,
  recipient_email,
  editor,
}: OpenDocument): Recipient => ({
  name: editor.vars.client_name || recipient_name,
  address: editor.vars.client_address ?? '',
  email: editor.vars.client_email || recipient_email,
})

/**
 * Changes details of the recipient, such as the name, in the document's own fields, but not in its
 * blocks.
 */
export function changeRecipientFields(
  document: OpenDocument,
  { name, address, email }: Partial<Recipient>,
): OpenDocument {
  const vars = {
    ...document.editor.vars,
    ...(name !== undefined && { client_name: name }),
    ...(address !== undefined && { client_address: address }),
    ...(email !== undefined && { client_email: email }),
  }
  return {
    ...document,
    ...(name !== undefined && { recipient_name: name }),
    ...(email !== undefined && { recipient_email: email }),
    editor: { ...document.editor, vars },
  }
}

/** Changes details of the recipient in the document's own fields and in all of its blocks. */
export function changeRecipientEverywhere(
  document: OpenDocument,
  changes: Partial<Recipient>,
): OpenDocument {
  const changeBlockRecipient = (block: DocumentBlock): DocumentBlock => {
    if (block.block_type !== 'party_block') return block
    const prepared_for = { ...getBlockRecipient(block.config), ...changes }
    return { ...block, config: { ...block.config, prepared_for } }
  }
  const blocks = document.editor.blocks.map(changeBlockRecipient)
  return changeRecipientFields({ ...document, editor: { ...document.editor, blocks } }, changes)
}
