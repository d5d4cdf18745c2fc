import { Component, createRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import picture1 from '../../img/generated/img_team_tutorial_1.png'
import picture2 from '../../img/generated/img_team_tutorial_2.png'
import picture3 from '../../img/generated/img_team_tutorial_3.png'
import picture4 from '../../img/generated/img_team_tutorial_4.png'
import type { Thunk } from '../../store/action'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Button } from '../../ui/buttons/Button'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { Icon } from '../../ui/pictures/Icon'
import { PageIndicator } from '../../ui/scrolling/PageIndicator'
import { ScrollViewPager } from '../../ui/scrolling/ScrollViewPager'
import { color, space, typography } from '../../ui/theme'

const PAGES = [
  { name: 'page1', picture: picture1 },
  { name: 'page2', picture: picture2 },
  { name: 'page3', picture: picture3 },
  { name: 'page4', picture: picture4 },
] as const

function renderPage({ page }: { page: number }) {
  const { name, picture } = PAGES[page] ?? PAGES[0]
  return (
    <View style={styles.page}>
      <MFText
        role="heading"
        mfKey={`dialog.team_tuturial.${name}.title`}
        numberOfLines={1}
        style={styles.title}
      />
      <MFText mfKey={`dialog.team_tuturial.${name}.content`} style={styles.text} />
      <Icon source={picture} style={styles.picture} />
    </View>
  )
}

class TeamTutorialDialog extends Component<object, { page: number }> {
  override state = { page: 0 }
  private readonly pager = createRef<ScrollViewPager>()

  private onPageSelected = (page: number) => this.setState({ page })

  private onNext = () => this.pager.current?.scrollToPage({ page: this.state.page + 1 })

  override render() {
    const { page } = this.state
    const isLast = page === PAGES.length - 1
    return (
      <DialogCard contentStyle={styles.content} onClose={TolvaneDialog.cancel}>
        <ScrollViewPager
          ref={this.pager}
          numberOfPages={PAGES.length}
          renderPage={renderPage}
          style={styles.pager}
          onPageSelected={this.onPageSelected}
        />
        <PageIndicator
          pageCount={PAGES.length}
          currentPage={page}
          dotSize={8}
          activeColor={color.brand}
          inactiveColor={color.border}
        />
        <Button
          mfKey={isLast ? 'dialog.team_tuturial.button.last' : 'dialog.team_tuturial.button'}
          style={styles.button}
          onPress={isLast ? TolvaneDialog.dismiss : this.onNext}
        />
      </DialogCard>
    )
  }
}

/** Explains in four pages what a team does for a listing. */
export const showTeamListingTutorial = (): Thunk => (dispatch) => {
  const isShown = TolvaneDialog.show({
    mfKeyLabel: 'page.team_listing.title',
    renderDialog: () => <TeamTutorialDialog />,
  })
  if (isShown) dispatch(tagEvent(TRACKING_EVENTS.EVENT_VIEWED_TEAM_LISTING_TUTORIAL))
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: 0, paddingTop: space.l },
  pager: { height: 264 },
  page: { flex: 1, alignItems: 'center', gap: space.s, paddingHorizontal: space.l },
  title: typography.title,
  text: { ...typography.body, color: color.textMuted, textAlign: 'center' },
  picture: { flexShrink: 1, marginVertical: 'auto' },
  button: { marginHorizontal: space.l, marginTop: space.xs },
})
