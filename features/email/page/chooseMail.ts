import { useEmailUiStore } from '../emailUiStore'
import { selectExclusiveCategory, selectExclusiveUserTag } from '../mailViews'
import type { MailView } from './useMailView'

// What the user chooses, each in one step: a list between two choices would be read for nothing.

export const chooseTab = (activeTab: MailView['tab']) =>
  useEmailUiStore.setState({ activeTab, selectedTagIds: [] })

export const chooseTag = ({ selectedTagIds }: MailView, id: string) =>
  useEmailUiStore.setState({
    activeTab: 'inbox',
    selectedTagIds: selectExclusiveUserTag(selectedTagIds, id),
  })

export const chooseCategory = ({ selectedTagIds, categories }: MailView, ids: readonly string[]) =>
  useEmailUiStore.setState({
    activeTab: 'inbox',
    selectedTagIds: selectExclusiveCategory(
      selectedTagIds,
      categories.flatMap(category => category.ids),
      ids,
    ),
  })
