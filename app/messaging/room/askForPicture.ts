import type { Photo } from '../../../device/media/photoPicker'
import type { PickedImage } from '../../deal/messages/sending'
import { dismissModal, pop, presentModal, push } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

/** Opens the camera, shows what was taken or picked, and hands it over when the person presses send. */
export const askForPicture =
  (onPicture: (picture: PickedImage) => void): Thunk =>
  (dispatch) => {
    let isSent = false
    const preview = (imageType: PickedImage['imageType'], photo: Photo, backToCamera: () => void) => {
      const { url: uri, size, width, height } = photo
      dispatch(
        push(PAGE_NAMES.IMAGE_GALLERY_PAGE, {
          images: [{ uri }],
          isModal: false,
          onRightButtonPress() {
            if (isSent) return
            isSent = true
            dispatch(dismissModal())
            onPicture({ uri, size, imageType, width, height })
          },
          onLeftButtonPress() {
            dispatch(pop())
            backToCamera()
          },
        }),
      )
    }
    dispatch(
      presentModal(PAGE_NAMES.TAKE_PIC_PAGE, {
        noInplacePreview: true,
        etVia: 'chat_image',
        onCapture: (full: Photo, _cropped: Photo, back: () => void) => preview('camera', full, back),
        onChooseFromGallery: (photo: Photo, back: () => void) => preview('gallery', photo, back),
      }),
    )
  }
