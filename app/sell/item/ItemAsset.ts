import type { RecordOf } from '../../../contract/records'
import { type Asset, asset } from '../../../contract/values'
import type { Photo } from '../../../device/media/photoPicker'

export const UPLOAD_STATE_IDLE = 0
export const UPLOAD_STATE_UPLOADING = 1
export const UPLOAD_STATE_ERROR = -1
export const UPLOAD_STATE_SUCCESS = 2

type UploadState = -1 | 0 | 1 | 2

/** Every medium has a picture; a video has its clip besides. Each of the two is uploaded by itself. */
export type AssetPart = 'image' | 'video'

type ImageFile = Pick<ItemAsset, 'imageFileURL' | 'imageFileSize' | 'imageWidth' | 'imageHeight'>
type VideoFile = Pick<ItemAsset, 'videoFileURL' | 'videoFileSize'>

// The ids count up from the present time: a kept listing brings assets of an earlier run, and no id may come twice.
let madeAssets = Date.now()
let madeRequests = madeAssets

const isWaiting = (state: UploadState) => state === UPLOAD_STATE_IDLE || state === UPLOAD_STATE_ERROR

const stateAfter = (uploaded: Asset | undefined) => (uploaded ? UPLOAD_STATE_SUCCESS : UPLOAD_STATE_ERROR)

const localAsset = (name: string, contentType: string, url = '', size = 0) =>
  asset({ name, contentType, url, file: { name, type: contentType, url, size } })

/** A photo or a video of the listing that is being written. Nobody changes one: each change is a copy. */
export class ItemAsset {
  readonly isVideo: boolean = false
  readonly id = ++madeAssets
  readonly _imageUploadRequestID = ++madeRequests
  readonly _videoUploadRequestID = ++madeRequests
  readonly imageFileURL?: string
  readonly imageFileSize?: number
  readonly imageWidth?: number
  readonly imageHeight?: number
  readonly imageIsFromLibrary: boolean = false
  readonly imageUploadState: UploadState = UPLOAD_STATE_IDLE
  readonly imageSkygearAsset?: Asset
  /** The id under which the device keeps a clip that was recorded here. */
  readonly videoID?: string
  readonly videoFileURL?: string
  readonly videoFileSize?: number
  readonly videoUploadState: UploadState = UPLOAD_STATE_IDLE
  readonly videoSkygearAsset?: Asset

  static fromImage(image: ImageFile & Pick<ItemAsset, 'imageIsFromLibrary'>) {
    return new ItemAsset().clone(image)
  }

  static fromPhoto({ url, size, width, height }: Photo, imageIsFromLibrary: boolean) {
    return ItemAsset.fromImage({
      imageFileURL: url,
      imageFileSize: size,
      imageWidth: width,
      imageHeight: height,
      imageIsFromLibrary,
    })
  }

  static fromVideoThumbnail(cover: ImageFile & Pick<ItemAsset, 'videoID'>) {
    return new ItemAsset().clone({ ...cover, isVideo: true })
  }

  /** Brings a finished clip to the asset that waits for it. */
  static partialFromVideoFile(clip: VideoFile & Pick<ItemAsset, 'videoID'>) {
    return new ItemAsset().clone({ ...clip, isVideo: true })
  }

  static fromProductImageRecord({ width, height, image, video }: RecordOf<'productImage'>) {
    const picture = new ItemAsset()
      .clone({ imageWidth: width, imageHeight: height, isVideo: Boolean(video) })
      .markImageUploadResult(image)
    return video ? picture.markVideoUploadResult(video) : picture
  }

  clone(changes: Partial<ItemAsset> = {}): ItemAsset {
    return Object.assign(Object.create(ItemAsset.prototype), this, changes)
  }

  getImageURLForRendering() {
    return this.imageFileURL ?? this.imageSkygearAsset?.url
  }

  withVideoReady({ videoFileURL, videoFileSize }: VideoFile) {
    if (!this.isVideo) throw new Error('is not video')
    return this.clone({ videoFileURL, videoFileSize })
  }

  /** A new cover means that the clip was edited again, so nothing that was uploaded counts any more. */
  withVideoThumbnailChange({ imageFileURL, imageFileSize, imageWidth, imageHeight }: ImageFile) {
    if (!this.isVideo) throw new Error('is not video')
    const { videoID } = this
    return ItemAsset.fromVideoThumbnail({ imageFileURL, imageFileSize, imageWidth, imageHeight, videoID })
  }

  imageIsReadyForUpload() {
    return Boolean(this.imageFileURL) && isWaiting(this.imageUploadState)
  }

  videoIsReadyForUpload() {
    return Boolean(this.isVideo && this.videoFileURL) && isWaiting(this.videoUploadState)
  }

  makeSkygearAssetForImage(name = 'image.jpg') {
    return localAsset(name, 'image/jpeg', this.imageFileURL, this.imageFileSize)
  }

  makeSkygearAssetForVideo(name = 'video.mp4') {
    return localAsset(name, 'video/mp4', this.videoFileURL, this.videoFileSize)
  }

  markImageAsUploading() {
    return this.clone({ imageUploadState: UPLOAD_STATE_UPLOADING })
  }

  markVideoAsUploading() {
    return this.clone({ videoUploadState: UPLOAD_STATE_UPLOADING })
  }

  markImageUploadResult(remoteAsset?: Asset) {
    return this.clone({ imageUploadState: stateAfter(remoteAsset), imageSkygearAsset: remoteAsset })
  }

  markVideoUploadResult(remoteAsset?: Asset) {
    return this.clone({ videoUploadState: stateAfter(remoteAsset), videoSkygearAsset: remoteAsset })
  }

  /** For a form that goes on with a kept listing: uploads that had not ended begin again, at the latest with Done. */
  withUploadsToCome() {
    const next = (state: UploadState) => (state === UPLOAD_STATE_SUCCESS ? state : UPLOAD_STATE_IDLE)
    return this.clone({
      imageUploadState: next(this.imageUploadState),
      videoUploadState: next(this.videoUploadState),
    })
  }

  /** By the next run the back end may have thrown away what was uploaded, and clips can no longer be edited. */
  forNextRun() {
    if (!this.imageFileURL) return this
    return this.clone({
      videoID: undefined,
      imageUploadState: UPLOAD_STATE_IDLE,
      videoUploadState: UPLOAD_STATE_IDLE,
    })
  }

  get parts(): AssetPart[] {
    return this.isVideo ? ['image', 'video'] : ['image']
  }

  get isUploaded() {
    return this.parts.every((part) => this[`${part}UploadState`] === UPLOAD_STATE_SUCCESS)
  }

  get hasFailed() {
    return this.parts.some((part) => this[`${part}UploadState`] === UPLOAD_STATE_ERROR)
  }
}
