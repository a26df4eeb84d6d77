/*
 * Links files, web pages and conversations to a plan or to one of its entries, and answers
 * requests to share a plan by email. Linking a newly created file takes two steps that share one
 * variable: the client first posts the place that the file is meant for, and linkCreatedFile later
 * uses this place and clears it. Links with the role "generated" are also passed to the plans
 * feature through a finder, so they appear among the records that belong to a plan.
 */
import { refuse, type Table, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import files from '../files/files.ts'
import plans from './plans.ts'

interface StoredLink {
  id: number
  /**
   * PATCH and DELETE requests send the revision they expect, which getAtRevision receives along
   * with the link's ID.
   */
  revision: number
  plan_id: number
  /**
   * Points to an entry by its UUID, while plan_item_id does so by its number. If both are null,
   * the link belongs to the plan as a whole. If both are set, the UUID decides how the link is
   * grouped.
   */
  plan_node_uuid: string | null
  plan_item_id: number | null
  /**
   * Decides whether the response describes a file or a conversation. The target itself is in
   * file_id, thread_id or external_url.
   */
  resource_type: 'file' | 'url' | 'thread'
  link_role: string
  label: string | null
  external_url: string | null
  file_id: number | null
  thread_id: number | null
  position: number
  created_at: string
}

type GenerationContext = Pick<StoredLink, 'plan_node_uuid' | 'plan_item_id' | 'label'> & {
  plan_id: number
  thread_id: number | null
}

/**
 * Endpoints for files, web pages and conversations that are linked to a plan, and for sending plans
 * by email.
 */
export default function plansResources(world: World) {
  const planStore = world.use(plans)
  const storedFiles = world.use(files)
  const { threads, getSampleThread } = world.use(conversations)
  const links: Table<StoredLink> = world.table<StoredLink>({
    item: 'link',
    revision: true,
    blank: () => ({
      plan_node_uuid: null,
      plan_item_id: null,
      link_role: 'reference',
      label: null,
      external_url: null,
      file_id: null,
      thread_id: null,
      position: 1,
      created_at: new Date().toISOString(),
    }),
  })
  /**
   * The plan or entry for which the user is creating a file. The next created file will be linked
   * to it.
   */
  let generationContext: GenerationContext | null = null

  // The plan and the file are found by their names. If one of them is missing, the sample links
  // that need it are left out.
  const storm = planStore.all().find(({ name }) => name === 'Storm season')
  const licence = storedFiles.all().find(({ content }) => content.name === 'crew-plan.csv')
  if (storm && licence) links.add({ plan_id: storm.id, resource_type: 'file', file_id: licence.id })
  if (storm)
    links.add({
      plan_id: storm.id,
      resource_type: 'thread',
      link_role: 'origin_thread',
      thread_id: getSampleThread('Ladder safety talk').id,
    })

  // Looks up the target each time, so the response shows its present state. A link outlives its
  // file: the name then becomes "Deleted file". An archived file keeps its name, but counts as
  // unavailable just like a deleted one. For links of another type, `file` and `thread` are false.
  const toLinkResponse = (link: StoredLink) => {
    const file = link.file_id === null ? null : storedFiles.find(link.file_id)
    const origin = link.thread_id === null ? null : threads.find(link.thread_id)
    return {
      ...link,
      file: link.resource_type === 'file' && {
        id: file?.id,
        title: file?.title,
        name: file?.content.name ?? 'Deleted file',
        mime: file?.content.type,
        size: file?.content.size,
        status: file?.status,
        available: Boolean(file && !file.archived),
        preview_url: `/api/files/${link.file_id}/preview`,
      },
      thread: link.resource_type === 'thread' && {
        title: origin?.title,
        available: Boolean(origin),
        open_url: origin && `/v2/chat?thread=${origin.id}`,
      },
    }
  }
  const getPlanLinks = (id: unknown) => links.all().filter(({ plan_id }) => plan_id === Number(id))
  // Returns the UUID, a key such as "item:12" for an entry known by its number, or null for a link
  // to the whole plan. The prefix keeps numbers apart from UUIDs, as both become keys of the same
  // object.
  const getLinkedEntryKey = ({ plan_node_uuid, plan_item_id }: StoredLink) =>
    plan_node_uuid ?? (plan_item_id === null ? null : `item:${plan_item_id}`)

  world.on('GET /api/plans/:id/resources', ({ params }) => {
    const all = getPlanLinks(planStore.get(params.id).id)
    // A set, so an entry with several links gets one group that contains all of them.
    const keys = new Set(all.map(getLinkedEntryKey).filter((key) => key !== null))
    return {
      resources: {
        available: true,
        plan_resources: all.filter((link) => getLinkedEntryKey(link) === null).map(toLinkResponse),
        node_resources: Object.fromEntries(
          [...keys].map((key) => [
            key,
            all.filter((link) => getLinkedEntryKey(link) === key).map(toLinkResponse),
          ]),
        ),
        all: all.map(toLinkResponse),
      },
    }
  })
  world.on('POST /api/plans/:id/resources', ({ params, json }) => {
    const input = json<StoredLink>()
    // The protocol of a web address is optional, but its first part has to be followed by a dot,
    // so a single word such as "notes" is refused.
    if (input.resource_type === 'file') storedFiles.get(input.file_id)
    else if (!/^(https?:\/\/)?[\w-]+\.[\w.-]+/.test(input.external_url ?? ''))
      throw refuse(422, 'This isn’t a web address.')
    const { resource_type, link_role, label, external_url, file_id } = input
    const { plan_node_uuid, plan_item_id } = input
    // Copies only these fields, so the request can't choose the ID or revision of the link. Fields
    // that weren't sent are dropped below, so that undefined doesn't take the place of a default
    // such as the role "reference".
    const fields = { resource_type, link_role, label, external_url, file_id }
    const link = links.add({
      ...(Object.fromEntries(
        Object.entries(fields).filter(([, value]) => value !== undefined),
      ) as Partial<StoredLink>),
      plan_node_uuid: plan_node_uuid ?? null,
      plan_item_id: plan_item_id ?? null,
      plan_id: planStore.get(params.id).id,
    })
    return { success: true, resource: toLinkResponse(link) }
  })
  world.on('PATCH /api/plans/:id/resources/:link', ({ params, json }) => {
    const { expected_revision, link_role, label } = json<
      StoredLink & { expected_revision: number }
    >()
    const { id } = links.getAtRevision(params.link, expected_revision)
    // The two fields treat missing input differently: without a role, the link keeps its old one,
    // but without a label, the label is cleared. Clients that only change the role have to send
    // the label again.
    const changes = { ...(link_role && { link_role }), label: label ?? null }
    return { success: true, resource: toLinkResponse(links.change(id, changes)) }
  })
  world.on('DELETE /api/plans/:id/resources/:link', ({ params, json }) => {
    links.remove(links.getAtRevision(params.link, json()['expected_revision']).id)
  })

  world.on('POST /api/plans/:id/resources/generation-context', ({ params, json }) => {
    const {
      plan_node_uuid = null,
      plan_item_id = null,
      label = null,
      thread_id = null,
    } = json<GenerationContext>()
    // There is one place for the whole world, not one per plan, so a second request replaces the
    // first.
    generationContext = {
      plan_id: planStore.get(params.id).id,
      plan_node_uuid,
      plan_item_id,
      label,
      thread_id,
    }
  })
  world.on('DELETE /api/plans/:id/resources/generation-context', () => {
    generationContext = null
  })

  world.on('POST /api/plans/:id/share', ({ params, json }) => {
    planStore.get(params.id)
    // Addresses can be separated by spaces, commas or semicolons. The filter drops the empty parts
    // that a trailing separator leaves.
    const emailAddresses = (json<{ emails: string }>().emails ?? '')
      .split(/[\s,;]+/)
      .filter(Boolean)
    if (emailAddresses.length === 0)
      return { success: false, message: 'Enter at least one address.' }
    const isEmailAddress = (text: string) => /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text)
    const invalid = emailAddresses.filter((address) => !isEmailAddress(address))
    // No mail goes out here: the answer depends only on how the addresses look. One that begins
    // with "bounce@" is reported as failed. With one good, one bouncing and one malformed address,
    // the request still succeeds, with the message "Sent to 1."
    const bounced = emailAddresses.filter((address) => address.startsWith('bounce@'))
    const sent = emailAddresses.filter((it) => isEmailAddress(it) && !bounced.includes(it))
    return {
      success: sent.length > 0,
      sent,
      failed: bounced.map((email) => ({ email, reason: 'The mailbox is full.' })),
      invalid,
      message: `Sent to ${sent.length}.`,
    }
  })

  // Only generated files count as documents of a plan, not links that the user added as a
  // reference. The three empty lists are required, since the groups of all finders are merged.
  planStore.linkedRecordFinders.push(({ id }) => ({
    calendar: [],
    reminders: [],
    supplies: [],
    documents: getPlanLinks(id)
      .filter(({ link_role }) => link_role === 'generated')
      .map((link) => ({
        id: link.id,
        action_label: link.label ?? storedFiles.find(link.file_id)?.content.name,
        fire_at: null,
        status: 'active',
      })),
  }))
  return {
    /** Links a created file to the plan or entry that it was created for. */
    linkCreatedFile(file_id: number) {
      // Files that are created without a chosen place are left unlinked.
      if (!generationContext) return
      // The conversation is taken out so that the link points to the file alone.
      const { thread_id: _, ...place } = generationContext
      links.add({ ...place, resource_type: 'file', link_role: 'generated', file_id })
      // Cleared after one use. Otherwise, later files would be linked to the same place.
      generationContext = null
    },
  }
}
