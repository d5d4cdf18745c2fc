import { isFileThere } from '../../../device/storage/files'
import { forgetText, textKey } from '../../store/storage/keptTexts'
import { KeptText } from '../../ui/forms/KeptText'
import type { EmailForm } from './emailForm'

/** The password is never kept. */
type Entries = Partial<Pick<EmailForm, 'email' | 'fullName' | 'profilePic'>>

const KEPT_AS = textKey('signUp')

interface Props extends Entries {
  onFound(entries: Entries): void
}

/** Keeps what a newcomer has entered until they are signed up. */
export function KeptSignUp({ onFound, ...entries }: Props) {
  const restore = async (text: string) => {
    const { profilePic, ...texts }: Entries = JSON.parse(text)
    const isPictureThere = profilePic && (await isFileThere(profilePic.url))
    onFound({ ...texts, ...(isPictureThere && { profilePic }) })
  }
  const isBlank = !Object.values(entries).some(Boolean)
  return <KeptText keptAs={KEPT_AS} text={isBlank ? '' : JSON.stringify(entries)} onFound={restore} />
}

export const forgetSignUp = () => forgetText(KEPT_AS)
