import {
  Button,
  EmptyState,
  HintText,
  List,
  ListOrStatus,
  Row,
  Toolbar,
} from '../../kit/ui/index.ts'
import { useDesignList } from '../designs/library/useDesignList.ts'

interface MockupDesignChooserProps {
  isDisabled: boolean
  onOpen: (id: number) => void
  onClose: () => void
}

/** Lists the saved designs, so that the user can create a mockup from one of them. */
export function MockupDesignChooser({ isDisabled, onOpen, onClose }: MockupDesignChooserProps) {
  const designs = useDesignList()
  const { data = [] } = designs
  return (
    <section aria-label="Choose a saved design" className="qv-mockup-designs qv-shape-container">
      <Toolbar>
        <strong>Choose a saved design</strong>
        <Button size="small" tone="quiet" onClick={onClose}>
          Close design chooser
        </Button>
      </Toolbar>
      <HintText>
        Open a layout, then choose Generate HTML mockup. Your original design stays saved.
      </HintText>
      <ListOrStatus
        loadState={designs}
        count={data.length}
        empty={
          <EmptyState
            title="No saved designs yet."
            text="Create an editable layout in Designs, or start in chat above."
          />
        }
      >
        <List>
          {data.map(({ id, title, revision }) => (
            <Row
              key={id}
              title={title}
              note={`Revision ${revision} · Open layout`}
              onOpen={isDisabled ? undefined : () => onOpen(id)}
            />
          ))}
        </List>
      </ListOrStatus>
    </section>
  )
}
