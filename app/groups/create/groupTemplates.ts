import iconCarBootSale from '../../img/generated/ic_create_group_my_car_boot_sale.png'
import iconCharitySale from '../../img/generated/ic_create_group_my_charity_sale.png'
import iconClassmates from '../../img/generated/ic_create_group_my_classmates.png'
import iconColleagues from '../../img/generated/ic_create_group_my_colleagues.png'
import iconFamily from '../../img/generated/ic_create_group_my_family.png'
import iconFellowParents from '../../img/generated/ic_create_group_my_fellow_parents.png'
import iconHobby from '../../img/generated/ic_create_group_my_hobby.png'
import iconHousemates from '../../img/generated/ic_create_group_my_housemates.png'
import iconJumbleSale from '../../img/generated/ic_create_group_my_jumble_sale.png'
import iconLocalCommunityCentre from '../../img/generated/ic_create_group_my_local_community_centre.png'
import iconLocalPark from '../../img/generated/ic_create_group_my_local_park.png'
import iconSportsFriends from '../../img/generated/ic_create_group_my_sports_friends.png'
import pictureCarBootSale from '../../img/generated/img_create_group_my_car_boot_sale.png'
import pictureCharitySale from '../../img/generated/img_create_group_my_charity_sale.png'
import pictureClassmates from '../../img/generated/img_create_group_my_classmates.png'
import pictureColleagues from '../../img/generated/img_create_group_my_colleagues.png'
import pictureFamily from '../../img/generated/img_create_group_my_family.png'
import pictureFellowParents from '../../img/generated/img_create_group_my_fellow_parents.png'
import pictureHobby from '../../img/generated/img_create_group_my_hobby.png'
import pictureHousemates from '../../img/generated/img_create_group_my_housemates.png'
import pictureJumbleSale from '../../img/generated/img_create_group_my_jumble_sale.png'
import pictureLocalCommunityCentre from '../../img/generated/img_create_group_my_local_community_centre.png'
import pictureLocalPark from '../../img/generated/img_create_group_my_local_park.png'
import pictureSportsFriends from '../../img/generated/img_create_group_my_sports_friends.png'

/** Ready-made kinds of group. `name` ends the key of the text. */
// biome-ignore format: one row a line
export const GROUP_TEMPLATES = [
  { name: 'my_family', isPublic: false, icon: iconFamily, picture: pictureFamily },
  { name: 'my_local_park', isPublic: true, icon: iconLocalPark, picture: pictureLocalPark },
  { name: 'my_housemates', isPublic: false, icon: iconHousemates, picture: pictureHousemates },
  { name: 'my_sports_friends', isPublic: true, icon: iconSportsFriends, picture: pictureSportsFriends },
  { name: 'my_colleasgues', isPublic: true, icon: iconColleagues, picture: pictureColleagues },
  { name: 'my_hobby', isPublic: true, icon: iconHobby, picture: pictureHobby },
  { name: 'my_classmates', isPublic: true, icon: iconClassmates, picture: pictureClassmates },
  { name: 'my_jumble_sale', isPublic: true, icon: iconJumbleSale, picture: pictureJumbleSale },
  { name: 'my_fellow_parents', isPublic: true, icon: iconFellowParents, picture: pictureFellowParents },
  { name: 'my_car_boot_sale', isPublic: true, icon: iconCarBootSale, picture: pictureCarBootSale },
  { name: 'my_local_community_centre', isPublic: true, icon: iconLocalCommunityCentre, picture: pictureLocalCommunityCentre },
  { name: 'my_charity_sale', isPublic: true, icon: iconCharitySale, picture: pictureCharitySale },
] as const

export type GroupTemplate = (typeof GROUP_TEMPLATES)[number]
