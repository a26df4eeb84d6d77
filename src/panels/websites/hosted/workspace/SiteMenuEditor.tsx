/*
 * Shows a site's menu as an indented list in which one link at a time can be moved. Edit puts the
 * link's id in the view navigation, which opens a form below that row. Saving sends the new
 * position together with the menu's version, reloads the menu and then closes the form. Order,
 * depth and the choice of possible parents come from the helpers in `menu.ts`, which work on the
 * flat list of loaded links.
 */
import { UnsavedInputContext, useViewNavigation } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import {
  Button,
  EditForm,
  HelpTrigger,
  List,
  ListOrStatus,
  NumberField,
  Row,
  SelectField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { readAnyValue, id, list, optional, number, object, text } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import { canBeParent, menuDepth, menuOrder, menuPath, type MenuLink } from './menu.ts'
import { SectionPager } from './SectionPager.tsx'
import type { SectionProps } from './sections.ts'
import { LIST_FIELDS, useSiteSectionRows } from './siteRows.ts'

/**
 * `content_hash` is read as any value because it is not interpreted here, just sent back with the
 * next move.
 */
const readMenu = object({
  ...LIST_FIELDS,
  /** Version of the menu. The service rejects moves that are based on an older one. */
  content_hash: readAnyValue,
  items: list(
    object({
      id,
      label: text,
      title: text,
      parent_id: optional(id),
      sort_order: number,
      status: text,
    }),
  ),
})

/**
 * Lists the links of the site's menu. Lets the user change a link's position and parent menu, but
 * not the link itself.
 */
export function SiteMenuEditor(props: SectionProps) {
  const { connection, action, toast } = props
  const menu = useSiteSectionRows(props, 'navigation', readMenu)
  // The view is the id of the link whose form is open, or null for none. As it holds a single id,
  // opening one form closes another, after the question about unsaved input.
  const linkEditor = useViewNavigation<number | null>(null, 'Discard unsaved changes?')
  const openLinkId = linkEditor.view
  const links = menu.items
  const moveLink = async (link: MenuLink, position: MenuPosition) => {
    // If this fails, the error passes through `onMove` to the form, and neither the toast nor the
    // reload below happens.
    await connection.changeContent(
      'navigation.move',
      { id: link.id, ...position, expected_hash: menu.data?.lastResponse.content_hash },
      ignoreResponseData,
    )
    toast('Menu updated.')
    // The reload brings the new `content_hash` as well as the new order. Without it, the next move
    // would send the old version and be rejected. Because it is awaited, the form's save isn't
    // done until the reload is.
    await menu.reload()
  }
  // Changing the page goes through `linkEditor.show`, so that an open form with unsaved input is
  // asked about before its link leaves the list.
  return (
    <>
      <Toolbar>
        <HelpTrigger buttonText="How this works" title="How this works">
          <p>
            Your menu is shown in order. Choose Edit beside a link to change its position or parent
            menu. Use Site admin → Navigation to add, rename or remove links.
          </p>
        </HelpTrigger>
      </Toolbar>
      <ListOrStatus
        loadState={menu}
        count={links.length}
        empty={{ icon: 'link', title: 'No navigation links to show.' }}
      >
        <UnsavedInputContext value={linkEditor.inputTracker}>
          <List aria-label="Navigation">
            {menuOrder(links).map((link) => {
              // Indentation stops growing at five levels: depth 2 gives 12 + 28 = 40 pixels, and
              // depth 5 or more gives 82. The hidden text still tells screen readers the full
              // depth.
              const depth = menuDepth(links, link)
              const isOpen = link.id === openLinkId
              return (
                <Row
                  key={link.id}
                  style={{ paddingInlineStart: `${12 + 14 * Math.min(depth, 5)}px` }}
                  title={
                    <>
                      {depth > 0 && (
                        <>
                          <span aria-hidden="true">– </span>
                          <span className="qv-hidden-text">Submenu level {depth}: </span>
                        </>
                      )}
                      {link.label || link.title}
                    </>
                  }
                  actions={
                    <Button
                      tone="quiet"
                      size="small"
                      icon="edit"
                      aria-expanded={isOpen}
                      disabled={action.busy}
                      onClick={() => linkEditor.show(isOpen ? null : link.id)}
                    >
                      Edit
                    </Button>
                  }
                  below={
                    isOpen && (
                      <MoveMenuLinkForm
                        link={link}
                        links={links}
                        onMove={(position) => moveLink(link, position)}
                        // Unlike `show`, `leave` asks nothing, because the input was saved or
                        // discarded.
                        onClose={() => linkEditor.leave(null)}
                      />
                    )
                  }
                />
              )
            })}
          </List>
        </UnsavedInputContext>
        <SectionPager
          label="Navigation"
          list={{ ...menu, goTo: (page) => linkEditor.show(null, () => menu.goTo(page)) }}
        />
      </ListOrStatus>
    </>
  )
}

/**
 * The two fields that a move can change. They are spread into the request as they are, so their
 * names must match what the service expects.
 */
type MenuPosition = Pick<MenuLink, 'parent_id' | 'sort_order'>

interface MoveLinkProps {
  link: MenuLink
  links: readonly MenuLink[]
  onMove: (position: MenuPosition) => Promise<void>
  onClose: () => void
}

function MoveMenuLinkForm({ link, links, onMove, onClose }: MoveLinkProps) {
  // A link at the top level can have 0 as its parent. That becomes null here, to match the value
  // of the "Top level" option.
  const form = useForm(
    { parent_id: link.parent_id || null, sort_order: link.sort_order },
    async (position) => {
      // Waits for the move and the reload, so `onSaved` doesn't close the form while the old order
      // is still displayed.
      await onMove(position)
      return position
    },
    { onSaved: onClose },
  )
  // `canBeParent` leaves out the link itself and its sublinks, because choosing one of those would
  // make a loop. The options show full paths, which tells links with equal labels in different
  // submenus apart. An emptied position counts as 0.
  return (
    <EditForm
      form={form}
      label={`Move ${link.label || link.title}`}
      saveLabel="Save position"
      onCancel={onClose}
    >
      <NumberField
        label="Position in this menu"
        min={0}
        valueIfEmpty={0}
        {...form.field('sort_order')}
      />
      <SelectField
        label="Parent menu"
        options={[
          { value: null, label: 'Top level' },
          ...links
            .filter((other) => canBeParent(links, link, other))
            .map((other) => ({ value: other.id, label: menuPath(links, other) })),
        ]}
        {...form.field('parent_id')}
      />
    </EditForm>
  )
}
