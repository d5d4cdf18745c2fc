import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import bicycles from '../../img/generated/ic-categorytab-photo-bicycles.png'
import garden from '../../img/generated/ic-categorytab-photo-garden.png'
import toys from '../../img/generated/ic-categorytab-photo-toys.png'
import mailPicture from '../../img/generated/img_email.png'
import { presentModal, push } from '../../navigation/navigationAction'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { alertAction } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import { store } from '../../store/currentStore'
import { textKey } from '../../store/storage/keptTexts'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../buttons/Button'
import { CommentDialog } from '../dialogs/CommentDialog'
import { DialogCard } from '../dialogs/DialogCard'
import { TolvaneActionSheet } from '../dialogs/TolvaneActionSheet'
import { TolvaneDialog } from '../dialogs/TolvaneDialog'
import { OptionTickRow } from '../forms/OptionTickRow'
import { DrawerButton, InviteNavBarButton, NavBarTextButton, SearchBarButton } from '../pages/NavBarButton'
import { Page } from '../pages/Page'
import { Touchable } from '../Touchable'
import { color, radius, space, typography } from '../theme'

const { dispatch } = store
const toast = () => dispatch(toastAction.show({ mfKey: 'view.nps.page1.title' }))

/** A button for each thing that shows outside the gallery. */
export function Openers({ of }: { of: Record<string, () => unknown> }) {
  return (
    <View style={styles.wrap}>
      {Object.entries(of).map(([name, open]) => (
        <Touchable key={name} hasText feedback="highlight" style={styles.opener} onPress={() => open()}>
          <MFText preformatted={name} style={typography.small} />
        </Touchable>
      ))}
    </View>
  )
}

const showComment = () =>
  CommentDialog.show({
    mfKeyTitle: 'page.tell_us_how_to_improve.title',
    mfKeyTextInputPlaceholder: 'view.nps.page1.subtitle',
    mfKeyNegative: 'verb.cancel',
    mfKeyPositive: 'verb.send',
    mandatoryComment: true,
    keptAs: textKey('improvement'),
    onPressPositiveButton: toast,
  })

const ACTIONS = [
  { mfKey: 'verb.share', callback: toast },
  { mfKey: 'page.tell_us_how_to_improve.title', callback: showComment },
] as const

export function NavigationBars() {
  const bars = {
    menu: <Page mfKeyTitle="noun.profile" right={<TolvaneActionSheet actions={ACTIONS} />} onLeave={toast} />,
    text: (
      <Page
        mfKeyTitle="page.edit_profile.title"
        right={<NavBarTextButton mfKey="verb.send" onPress={toast} />}
        onLeave={toast}
      />
    ),
    search: (
      <Page
        left={<DrawerButton />}
        center={<SearchBarButton mfKey="tab.search" onPress={toast} />}
        right={<InviteNavBarButton onPress={toast} />}
      />
    ),
  }
  return Object.entries(bars).map(([name, bar]) => (
    <View key={name} style={styles.bar}>
      {bar}
    </View>
  ))
}

export function TickRows() {
  return (
    <View>
      <OptionTickRow option={1} preformatted="Tick" selected />
      <OptionTickRow option={2} preformatted="No tick" />
      <OptionTickRow option={3} preformatted="Circle" tickType="circle-tick" selected />
      <OptionTickRow option={4} preformatted="Empty circle" tickType="circle-tick" />
    </View>
  )
}

const question = { mfKeyTitle: 'permission.push.title', mfKeyContent: 'permission.push.content' } as const

const POP_UPS = {
  Card: () =>
    TolvaneDialog.show({
      renderDialog: () => (
        <DialogCard
          picture={mailPicture}
          mfKeyTitle="view.nps.page1.title"
          mfKeyText="view.nps.page1.subtitle"
          onClose={TolvaneDialog.cancel}
        >
          <Button mfKey="adverb.ok" onPress={TolvaneDialog.dismiss} />
        </DialogCard>
      ),
    }),
  'Comment sheet': showComment,
  Alert: () => dispatch(alertAction.ok({ mfKeyContent: 'alert.comment_empty' })),
  'Two answers': () => dispatch(alertAction.allowDontAllow(question)),
  'Three answers': () =>
    dispatch(
      alertAction.three({
        ...question,
        positive: { mfKey: 'phrase.of_course' },
        negative: { mfKey: 'phrase.no_thanks', style: 'cancel' },
        neutral: { mfKey: 'view.rate_at_store.ask_me_later' },
      }),
    ),
  'Action sheet': () => dispatch(actionSheetAction.show({ mfKeyTitle: 'adjective.more', items: ACTIONS })),
  Toast: toast,
}

export const PopUps = () => <Openers of={POP_UPS} />

const images = [bicycles, garden, toys]

const PAGES = {
  'Picture gallery': () =>
    dispatch(
      presentModal(PAGE_NAMES.IMAGE_GALLERY_PAGE, {
        images,
        isModal: true,
        initialPage: 1,
        shouldShowPageCount: true,
        names: ['Town bike', 'Garden plants', 'Toys'],
        times: [undefined, new Date()],
      }),
    ),
  'Picture preview': () =>
    dispatch(push(PAGE_NAMES.IMAGE_GALLERY_PAGE, { images: [toys], onRightButtonPress: toast })),
  'Web page': () =>
    dispatch(
      push(PAGE_NAMES.WEB_VIEW_PAGE, { url: 'https://example.com/', mfKeyTitle: 'term.terms_of_use' }),
    ),
  'Refused address': () =>
    dispatch(push(PAGE_NAMES.WEB_VIEW_PAGE, { url: 'file:///notes.txt', mfKeyTitle: 'term.terms_of_use' })),
  Picker: () =>
    dispatch(
      push(PAGE_NAMES.PICKER_VIEW_PAGE, {
        mfKeyTitle: 'page.data_usage_settings.title',
        items: [{ key: 'Never' }, { key: 'Wi-Fi' }, { key: 'Wi-Fi and Mobile' }],
        selectedKey: 'Wi-Fi',
        getMFPropsForItem: ({ item }) => ({ preformatted: item.key }),
      }),
    ),
}

export const SharedPages = () => <Openers of={PAGES} />

const styles = StyleSheet.create({
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  opener: { padding: space.m, borderWidth: 1, borderColor: color.border, borderRadius: radius.control },
  bar: { minHeight: 64, marginHorizontal: -space.l },
})
