// @vitest-environment jsdom

import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import type { TypedId } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { sampleCategory } from '../../../testing/sampleRecords'
import { createAppStore } from '../../shell/createAppStore'
import { updateEntities } from '../../store/entities/entityActions'
import { CategoryPicker } from './CategoryPicker'

afterEach(cleanup)

function Form() {
  const [chosen, choose] = useState<TypedId<'category'>>()
  return <CategoryPicker selectedCategoryTypedId={chosen} onCategoryPress={choose} />
}

const chips = () => screen.getAllByRole('radio').map(({ textContent }) => textContent)

function press(name: string) {
  const chip = screen.getByRole('radio', { name })
  act(() => chip.focus())
  fireEvent.click(chip)
}

test('the categories fold into the one that is chosen, which keeps the focus and brings them back', () => {
  installTestDevice()
  const store = createAppStore()
  store.dispatch(updateEntities(['garden', 'kitchen', 'toys'].map(sampleCategory)))
  render(
    <Provider store={store}>
      <Form />
    </Provider>,
  )
  press('Garden')
  expect(chips()).toEqual(['Garden'])
  expect(document.activeElement?.textContent).toBe('Garden')

  press('Garden')
  expect(chips()).toEqual(['Garden', 'Kitchen', 'Toys'])
  press('Toys')
  expect(chips()).toEqual(['Toys'])
})
