import type { LatLng } from '../../../contract/values'
import { createSlice } from '../../store/createSlice'

export interface SellItemState {
  processing: boolean
  postedProductTypedId: string | null
  editSuccess: boolean
  editingProductTypeId: string | null
  editUseOriginalGeo: boolean
  editAtLeastOneItemAssetAdded: boolean
  editAtLeastOneItemAssetRemoved: boolean
  editAtLeastReorderItemAssetsOnce: boolean
  itemName: string
  itemDescription: string
  itemCurrencyCode: string | null
  itemCurrencySymbol: string
  itemPriceString: string
  itemPriceNumber: number
  itemCategoryTypedId: string | null
  itemGeo: LatLng | null
  itemAddress: string | null
  itemAssets: unknown[]
  carSellingCar: boolean
  carAgeType: string | null
  carMake: string | null
  carModel: string
  carYearString: string
  carDistanceString: string
  carDistanceUnit: string
  carBodyType: string | null
  carEngineSizeString: string
  carTransmission: string | null
  carFuelType: string | null
  carFuelConsumptionString: string
  carAccelerationString: string
  carDrivetrain: string | null
  carDoorsString: string
  carSeatsString: string
  carColor: string | null
  carCO2EmissionsString: string
  carInsuranceGroup: string | null
  carAnnualTaxString: string
  propertySellType: string | null
  propertyType: string | null
  propertyRentalPeriod: string
  propertyNumberOfBedrooms: string | null
  jobSalaryFromString: string
  jobSalaryToString: string
  jobSalaryUnit: string
  jobCompanyName: string
  jobIndustry: string | null
  jobContractType: string | null
  jobTimeType: string | null
  inventoryState: 'disabled' | 'quantity' | 'ever_green' | null
  inventoryString: string
  shouldShowValidationError: boolean
  didChangeLocation: boolean
}

const initialState: SellItemState = {
  processing: false,
  postedProductTypedId: null,
  editSuccess: false,
  editingProductTypeId: null,
  editUseOriginalGeo: true,
  editAtLeastOneItemAssetAdded: false,
  editAtLeastOneItemAssetRemoved: false,
  editAtLeastReorderItemAssetsOnce: false,
  itemName: '',
  itemDescription: '',
  itemCurrencyCode: null,
  itemCurrencySymbol: '',
  itemPriceString: '',
  itemPriceNumber: 0,
  itemCategoryTypedId: null,
  itemGeo: null,
  itemAddress: null,
  itemAssets: [],
  carSellingCar: false,
  carAgeType: null,
  carMake: null,
  carModel: '',
  carYearString: '',
  carDistanceString: '',
  carDistanceUnit: 'mi',
  carBodyType: null,
  carEngineSizeString: '',
  carTransmission: null,
  carFuelType: null,
  carFuelConsumptionString: '',
  carAccelerationString: '',
  carDrivetrain: null,
  carDoorsString: '',
  carSeatsString: '',
  carColor: null,
  carCO2EmissionsString: '',
  carInsuranceGroup: null,
  carAnnualTaxString: '',
  propertySellType: null,
  propertyType: null,
  propertyRentalPeriod: 'weekly',
  propertyNumberOfBedrooms: null,
  jobSalaryFromString: '',
  jobSalaryToString: '',
  jobSalaryUnit: 'hourly',
  jobCompanyName: '',
  jobIndustry: null,
  jobContractType: null,
  jobTimeType: null,
  inventoryState: 'disabled',
  inventoryString: '',
  shouldShowValidationError: false,
  didChangeLocation: false,
}

/** The listing that is being written or edited. */
export const sellItem = createSlice(initialState, {})
