import { useState } from 'react'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  HintText,
  List,
  ListOrStatus,
  ActionError,
  Row,
  SelectField,
  TextAreaField,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import {
  loadConnectionRequests,
  REQUEST_KINDS,
  sendConnectionRequest,
  type ConnectionRequest,
} from './connection.ts'

const NEW_REQUEST = { kind: 'update_details', message: '' }

/**
 * Sends a request to the administrator of a hosted site, because only they can change its
 * connection.
 */
export function ConnectionRequestForm({ siteId }: { siteId: number }) {
  const [isOpen, setOpen] = useState(false)
  /** Input that was hidden by "Cancel". It is restored when the form is opened again. */
  const [hiddenInput, setHiddenInput] = useState(NEW_REQUEST)
  const toast = useToast(Infinity)
  const load = useLoad(
    ['connection-requests', siteId],
    (signal) => loadConnectionRequests(siteId, signal),
    { enabled: isOpen, reloadOnPageReturn: true },
  )
  const form = useForm(
    NEW_REQUEST,
    async (values) => {
      const id = await sendConnectionRequest(siteId, values)
      toast(`Request #${id} sent to the site administrator. Your connection has not been changed.`)
      const sentRequest: ConnectionRequest = { ...values, id, status: 'pending', created_at: '' }
      load.setData((current) => [sentRequest, ...current.filter((other) => other.id !== id)])
      return { ...NEW_REQUEST, kind: values.kind }
    },
    {
      createsRecord: true,
      checks: {
        message: (message) =>
          message.trim().length < 5 && 'Briefly describe what you need (at least 5 characters).',
      },
    },
  )
  const hideFormAndKeepInput = () => {
    setHiddenInput(form.values)
    form.discard()
    setOpen(false)
  }
  const requests = load.data ?? []
  if (!isOpen)
    return (
      <Toolbar>
        <Button
          size="small"
          onClick={() => {
            form.change(hiddenInput)
            setOpen(true)
          }}
        >
          Request support
        </Button>
      </Toolbar>
    )
  return (
    <>
      <form aria-label="Request support" noValidate onSubmit={form.submit}>
        <FieldGrid>
          <HintText>
            Your site administrator manages the connection. Send updated URLs, request
            disconnection, or describe another change. Do not include passwords or API tokens.
          </HintText>
          <SelectField label="Request type" options={REQUEST_KINDS} {...form.field('kind')} />
          <TextAreaField
            label="Message"
            rows={4}
            required
            maxLength={4000}
            {...form.field('message')}
          />
          <ActionError>{form.error}</ActionError>
          <Toolbar>
            <Button type="submit" busy={form.saving}>
              {form.saving ? 'Sending…' : 'Send request'}
            </Button>
            <Button tone="quiet" disabled={form.saving} onClick={hideFormAndKeepInput}>
              Cancel
            </Button>
          </Toolbar>
        </FieldGrid>
      </form>
      <ListOrStatus loadState={load} count={requests.length} empty={<></>}>
        <h4>Recent requests</h4>
        <List aria-label="Recent requests">
          {requests.map(({ id, status, message, created_at }) => (
            <Row key={id} title={`#${id} · ${status}`} note={message} endContent={created_at} />
          ))}
        </List>
      </ListOrStatus>
    </>
  )
}
