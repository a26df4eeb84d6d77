export { ErrorBoundary } from './ErrorBoundary.tsx'

export { BrandLogo } from './brand/BrandLogo.tsx'
export { HeaderLogo } from './brand/HeaderLogo.tsx'

export { Donut } from './charts/Donut.tsx'

export { HighlightedCode } from './code/HighlightedCode.tsx'

export { Badge, type Tone } from './controls/Badge.tsx'
export { AddFormSubmitButton } from './controls/AddFormSubmitButton.tsx'
export { Button, type ButtonProps } from './controls/Button.tsx'
export { ButtonLink } from './controls/ButtonLink.tsx'
export { Chip, Chips } from './controls/Chip.tsx'
export { InlineConfirmation } from './controls/InlineConfirmation.tsx'
export { CopyButton } from './controls/CopyButton.tsx'
export { SelectFilesButton } from './controls/SelectFilesButton.tsx'
export { IconButton, type IconButtonProps } from './controls/IconButton.tsx'
export { PeriodSelector } from './controls/PeriodSelector.tsx'
export { SavedOutOfViewMessage } from './controls/SavedOutOfViewMessage.tsx'
export { ImageProgress } from './controls/ImageProgress.tsx'
export { ProgressBar } from './controls/ProgressBar.tsx'
export { Spinner } from './controls/Spinner.tsx'

export { TextAreaWithDictation } from './dictation/TextAreaWithDictation.tsx'
export { DictationButton } from './dictation/DictationButton.tsx'
export { canRecordAudio } from './dictation/startAudioRecording.ts'
export { appendTranscribedText, useDictation } from './dictation/useDictation.ts'

export { downloadOrShareBlob } from './downloads/downloadOrShareBlob.ts'
export { downloadFromService, ServiceDownload } from './downloads/ServiceDownload.tsx'

export { CheckboxGroupField } from './fields/CheckboxGroupField.tsx'
export { CheckboxField, ToggleRow } from './fields/CheckboxField.tsx'
export { ColorField } from './fields/ColorField.tsx'
export { SelectMenu } from './fields/SelectMenu.tsx'
export { EditFormDialog } from './fields/EditFormDialog.tsx'
export { InlineEditField } from './fields/InlineEditField.tsx'
export { EditForm } from './fields/EditForm.tsx'
export { InlineEditableText } from './fields/InlineEditableText.tsx'
export { Field, type ControlProps, type FieldLabelProps } from './fields/Field.tsx'
export { FieldGroup } from './fields/FieldGroup.tsx'
export { FormFooter } from './fields/FormFooter.tsx'
export { FieldGrid } from './fields/FieldGrid.tsx'
export { FileTypeSelect, type FileType } from './fields/FileTypeSelect.tsx'
export { preventSubmitOnEnter } from './fields/preventSubmitOnEnter.ts'
export { CommaSeparatedField } from './fields/CommaSeparatedField.tsx'
export { NumberField } from './fields/NumberField.tsx'
export { NumberInput } from './fields/NumberInput.tsx'
export { RangeField } from './fields/RangeField.tsx'
export { RenameForm } from './fields/RenameForm.tsx'
export { FormSaveBar } from './fields/FormSaveBar.tsx'
export { SearchField } from './fields/SearchField.tsx'
export { SecretField } from './fields/SecretField.tsx'
export type { SelectOption } from './fields/options.ts'
export { RadioField } from './fields/RadioField.tsx'
export { SegmentedControlField } from './fields/SegmentedControlField.tsx'
export { Select } from './fields/Select.tsx'
export { SelectField } from './fields/SelectField.tsx'
export { TextAreaField } from './fields/TextAreaField.tsx'
export { TextField } from './fields/TextField.tsx'
export { TimeZoneField } from './fields/TimeZoneField.tsx'
export { measureTextHeight } from './fields/useTextAreaAutoHeight.ts'
export { BusinessHoursField } from './fields/BusinessHoursField.tsx'

export { HeaderNote } from './header/HeaderNote.tsx'
export { PanelFrame } from './header/PanelFrame.tsx'
export { PanelHeader } from './header/PanelHeader.tsx'
export { PanelTabs, type TabOption } from './header/PanelTabs.tsx'
export {
  PanelLoadError,
  PanelPlaceholder,
  type PanelExitProps,
} from './header/PanelPlaceholder.tsx'
export { PanelHeadingContext } from './header/panelHeading.ts'
export { ToolPanelHeader } from './header/ToolPanelHeader.tsx'
export { PanelBackLink } from './header/PanelBackLink.tsx'
export { useScrollToNewRecord } from './header/useScrollToNewRecord.ts'

export { HelpPopover } from './help/HelpPopover.tsx'
export { HelpTrigger } from './help/HelpTrigger.tsx'
export { ImportGuides, type ImportGuide } from './help/ImportGuides.tsx'
export { SupportCallout } from './help/SupportCallout.tsx'

export { ArtworkImage } from './media/ArtworkImage.tsx'
export { AuthImage } from './media/AuthImage.tsx'
export { SanitizedHtml } from './media/SanitizedHtml.tsx'
export { HtmlDocumentFrame } from './media/HtmlDocumentFrame.tsx'
export { readMockupPanelWidth } from './media/mockupPanelWidth.ts'
export { useMediaFile } from './media/useMediaFile.ts'
export { useHasBeenVisible } from './media/useHasBeenVisible.ts'
export { useVoiceSamplePlayer } from './media/useVoiceSamplePlayer.ts'
export { VideoPreview } from './media/VideoPreview.tsx'

export { ToolHint, type HintContent } from './intro/ToolHint.tsx'
export { ToolWelcome, type WelcomeContent } from './intro/ToolWelcome.tsx'

export { bringElementToFront, makeCoveredElementsInert } from '../page/panelStack.ts'
export {
  alertAfterTyping,
  alertUser,
  confirmAction,
  promptUser,
  replaceBrowserDialogs,
  type BrowserDialogs,
} from '../page/browserDialogs.ts'
export { createConfirmIfPanelStillVisible } from '../page/createConfirmIfPanelStillVisible.ts'
export { runAfterTyping } from '../page/typing.ts'
export { canHaveFocus, isTextField } from '../page/focus.ts'
export { getFinderForLastClickedControl } from '../page/focusButtonsOnClick.ts'
export { GUARDS } from '../page/guards.ts'
export { isFocusLostOrOnFallback } from '../page/fallbackFocus.ts'
export {
  countBackNavigationLevels,
  goBackOneLevel,
  registerNavigationFinisher,
} from '../page/goBackOneLevel.ts'
export { DialogShell } from './layers/DialogShell.tsx'
export { getPageLayerStack, type Layer } from '../page/layers.ts'
export { Menu, MenuWithKeyboardNavigation, type MenuEntry, type MenuItem } from './layers/Menu.tsx'
export { DialogFooter, ModalDialog } from './layers/ModalDialog.tsx'
export { Popover } from './layers/Popover.tsx'
export { createFinderForReplacedControl } from '../page/restoreFocus.ts'
export { useEscapeHandler } from './layers/useEscapeHandler.ts'
export { useOpenDialogState } from './layers/useOpenDialogState.ts'

export { printFrame } from './print/printFrame.ts'
export { useIsPrinting } from '../page/printing.ts'

export { Card, Cards } from './lists/Card.tsx'
export { EmptyPicture } from './lists/EmptyPicture.tsx'
export { EmptyState } from './lists/EmptyState.tsx'
export { DetailList } from './lists/DetailList.tsx'
export { ErrorNotices } from './lists/ErrorNotices.tsx'
export { HintText } from './lists/HintText.tsx'
export { rowFocusProps } from './lists/rowFocusProps.ts'
export { LoadMoreAtListEnd } from './lists/LoadMoreAtListEnd.tsx'
export { VirtualList } from './lists/VirtualList.tsx'
export { ListFilters } from './lists/ListFilters.tsx'
export { ListOrStatus } from './lists/ListOrStatus.tsx'
export { CodeLoadError } from './lists/CodeLoadError.tsx'
export type { NoticeTone } from '../data/toasts.ts'
export { Notice } from './lists/Notice.tsx'
export { Pagination } from './lists/Pagination.tsx'
export { PhoneUserCard } from './lists/PhoneUserCard.tsx'
export { PlainList } from './lists/PlainList.tsx'
export { RecordActions, type RecordAction } from './lists/RecordActions.tsx'
export { RecordOrStatus } from './lists/RecordOrStatus.tsx'
export { ActionError } from './lists/ActionError.tsx'
export { List, Row } from './lists/Row.tsx'
export { SelectAllBox, SelectBox } from './lists/SelectBox.tsx'
export { SelectionBar } from './lists/SelectionBar.tsx'
export { Skeleton } from './lists/Skeleton.tsx'
export {
  DragSortArea,
  SortHandle,
  SortableSiblings,
  useSortableRecord,
  type SortDrop,
  type SortableRecord,
} from './lists/Sortable.tsx'
export { StatisticCard, StatisticCards } from './lists/StatisticCard.tsx'
export { Table, type Column, type TableSort } from './lists/Table.tsx'
export { Toolbar } from './lists/Toolbar.tsx'
export { ViewSwitch, type ListView } from './lists/ViewSwitch.tsx'
export { useDragToReorder } from './lists/useDragToReorder.ts'
export { Toasts } from './lists/Toasts.tsx'
export { useAnnounceResultCount } from './lists/useAnnounceResultCount.ts'
export { useAnnounceStateChange } from './lists/useAnnounceStateChange.ts'
export { useToast, type ShowToast } from '../data/useToast.ts'
export { useValueDelayedDuringClick } from '../page/clickTiming.ts'
export { useNewRecordToast } from './lists/useNewRecordToast.tsx'
export { useAnnounceNewPosition } from './lists/useAnnounceNewPosition.ts'

export { Markdown } from './markdown/Markdown.tsx'
export { NewTabLink, UntrustedImage } from './markdown/externalContent.tsx'
export { MarkdownSource } from './markdown/MarkdownSource.tsx'

export { MoreEntriesOfDayButton } from './month/MoreEntriesOfDayButton.tsx'
export { MonthCalendar, type DayEntry } from './month/MonthCalendar.tsx'

export { usePanAndZoom } from './pan/usePanAndZoom.ts'

export { canDisplayPdf } from './pdf/canDisplayPdf.ts'
export { PdfPages } from './pdf/PdfPages.tsx'

export {
  ProductivityFrame,
  ProductivityHeader,
  ProductivityRowAction,
  ProductivitySection,
} from './productivity/productivity.tsx'

export { ResizeHandle } from './resize/ResizeHandle.tsx'
export { useResizableStoredWidth } from './resize/useResizableStoredWidth.ts'

export { expandAncestorDetails } from '../page/expandAncestorDetails.ts'
export {
  expandAncestorsAndScroll,
  useOpenSectionOnRequest,
} from './sections/useOpenSectionOnRequest.ts'
export { SecondarySections } from './sections/SecondarySections.tsx'
export { Section } from './sections/Section.tsx'

export { SidePanel, type SidePanelProps } from './side-panel/SidePanel.tsx'

export { lazyDialog } from './lazyDialog.tsx'
export { lazyPanel } from './lazyPanel.tsx'
export { lazySection } from './lazySection.tsx'
export { lazyComponent } from './lazyComponent.tsx'
export { alertCodeLoadErrorOrUpdate } from './codeLoadErrors.ts'

export { findScrollContainer } from '../page/findScrollContainer.ts'
export { useElementWidth } from './useElementWidth.ts'
export {
  isPhoneLayout,
  useIsNarrowViewport,
  useIsPhone,
  useIsSmallScreen,
  usePhoneStylingAttribute,
  getHeightAboveKeyboard,
} from '../page/viewport.ts'

export { PanelWorkspace, type PanelWorkspaceProps } from './workspace/PanelWorkspace.tsx'
