import type { TypedId } from '../../../contract/values'
import { productAddTeam, productRemoveTeam } from '../../data/functions/listingFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import {
  appendProductGroupTolvaneUsers,
  removeProductGroupTolvaneUsers,
  updateEntities,
} from '../../store/entities/entityActions'

// A team is a private group whose members take part in every chat about a listing.

type Team = { groupTypedId: TypedId<'group'>; productTypedId: TypedId<'product'> }

export const addTeam =
  (team: Team): ReturnType<typeof productAddTeam> =>
  async (dispatch) => {
    const added = await dispatch(productAddTeam(team))
    const { groupTolvaneUsers, groups, productTeam, tolvaneUsers } = added
    dispatch(updateEntities([...groupTolvaneUsers, ...groups, productTeam, ...tolvaneUsers]))
    dispatch(appendProductGroupTolvaneUsers({ groupTolvaneUsers, productTypedId: team.productTypedId }))
    return added
  }

export const removeTeam =
  (team: Team): AsyncThunk =>
  async (dispatch) => {
    await dispatch(productRemoveTeam(team))
    dispatch(action(ActionTypes.ENTITIES_REMOVE_PRODUCT_TEAM, team))
    dispatch(removeProductGroupTolvaneUsers(team))
  }
