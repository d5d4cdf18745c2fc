import type { TypedId } from '../../contract/values'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getEntity } from '../store/entities/entitySelectors'
import { ImageGalleryPage } from '../ui/pictures/ImageGalleryPage'
import { createProfilePicImageSource } from '../ui/pictures/imageSources'

declare module '../navigation/routes' {
  interface RouteParams {
    ProfileImageGalleryPage: { tolvaneUserTypedId: TypedId<'tolvane_user'> } & Omit<
      RouteParams['ImageGalleryPage'],
      'images' | 'names'
    >
  }
}

type OwnProps = ScreenProps<'ProfileImageGalleryPage'>

const connector = connectTo((state, { tolvaneUserTypedId }: OwnProps) => ({
  user: getEntity(state, 'tolvane_user', tolvaneUserTypedId),
}))

export const ProfileImageGalleryPage = connector(
  ({ user, ...gallery }: OwnProps & ConnectedProps<typeof connector>) => (
    <ImageGalleryPage
      {...gallery}
      images={[createProfilePicImageSource(user)]}
      names={[user?.displayFullName ?? '']}
    />
  ),
)
