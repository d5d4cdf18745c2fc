// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { NPSSurveyDialog } from '../../prompts/NPSSurveyDialog'
import { createAppStore } from '../../shell/createAppStore'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { RatingPanel } from './RatingPanel'

afterEach(cleanup)

test.each([true, false])(
  'whether it asks for a recommendation, when the rating has arrived: %s',
  async (hasArrived) => {
    installTestDevice()
    createAppStore()
    render(<TolvaneDialog />)
    const ask = vi.spyOn(NPSSurveyDialog, 'showIfLastSubmitOver30Days').mockReset().mockResolvedValue()
    const onDone = async () => hasArrived
    await act(async () => RatingPanel.show({ initialType: 'thumb', name: 'Bea', keptAs: 'rating', onDone }))
    await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Done' })))
    await act(TolvaneDialog.dismiss)
    expect(ask).toHaveBeenCalledTimes(hasArrived ? 1 : 0)
  },
)
