import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMaxNumberOfProductPhotos, getNumberOfPhotosCanBeAdded } from '../item/sellItem'
import { sellItemAction } from '../item/sellItemAction'
import { TakePicPage } from './TakePicPage'

declare module '../../navigation/routes' {
  interface RouteParams {
    TakeProductPicPage: { etVia?: string; isTakingFirstMedia?: boolean }
  }
}

const connector = connectTo((state) => ({ numberOfPhotosCanBeAdded: getNumberOfPhotosCanBeAdded(state) }), {
  sellItemAction,
})

type Props = ConnectedProps<typeof connector> & ScreenProps<'TakeProductPicPage'>

function TakeProductPic({ isTakingFirstMedia, sellItemAction, ...page }: Props) {
  const { dismissModal, pop } = page.navigationAction
  // The form below may have taken up a kept listing. The way back then leads to that form.
  const isFormEmpty = page.numberOfPhotosCanBeAdded === getMaxNumberOfProductPhotos()
  return (
    <TakePicPage
      {...page}
      videoEnabled
      allowsMultiplePhotosSelection
      mfKeyHintText={`page.camera.label.hint_${isTakingFirstMedia ? 'first' : 'other'}_item_pic`}
      nextPressedCallback={sellItemAction.addImage}
      onMultiplePhotosSelected={sellItemAction.addMultipleImages}
      onVideoThumbnailGenerated={sellItemAction.addVideoThumbnail}
      onBackPress={isTakingFirstMedia && isFormEmpty ? dismissModal : pop}
    />
  )
}

/** The camera of a listing, above its form. */
export const TakeProductPicPage = connector(TakeProductPic)
