import type { ImageSourcePropType } from 'react-native'
import type { CategoryKey } from '../../contract/listings/categories'
import type { MessageKey } from '../i18n/translate'
import babyChildPhoto from '../img/generated/ic-categorytab-photo-baby-and-child.png'
import bicyclesPhoto from '../img/generated/ic-categorytab-photo-bicycles.png'
import communityPhoto from '../img/generated/ic-categorytab-photo-community.png'
import craftsArtPhoto from '../img/generated/ic-categorytab-photo-craft-and-art.png'
import everythingElsePhoto from '../img/generated/ic-categorytab-photo-everything-else.png'
import fashionForHerPhoto from '../img/generated/ic-categorytab-photo-fashion-for-her.png'
import fashionForHimPhoto from '../img/generated/ic-categorytab-photo-fashion-for-him.png'
import propertyPhoto from '../img/generated/ic-categorytab-photo-flats-and-houses.png'
import gardenPhoto from '../img/generated/ic-categorytab-photo-garden.png'
import healthBeautyPhoto from '../img/generated/ic-categorytab-photo-health-and-beauty.png'
import homeFurniturePhoto from '../img/generated/ic-categorytab-photo-home-and-furniture.png'
import jobsPhoto from '../img/generated/ic-categorytab-photo-jobs.png'
import kitchenPhoto from '../img/generated/ic-categorytab-photo-kitchen.png'
import mobilePhonesPhoto from '../img/generated/ic-categorytab-photo-mobile-phones.png'
import musicMoviesBooksPhoto from '../img/generated/ic-categorytab-photo-music-movies-books.png'
import petSuppliesPhoto from '../img/generated/ic-categorytab-photo-pet-supplies.png'
import photographyPhoto from '../img/generated/ic-categorytab-photo-photography.png'
import scootersCarsPhoto from '../img/generated/ic-categorytab-photo-scooters-and-cars.png'
import servicesPhoto from '../img/generated/ic-categorytab-photo-services.png'
import sportsOutdoorsPhoto from '../img/generated/ic-categorytab-photo-sports-and-outdoors.png'
import tabletsComputersPhoto from '../img/generated/ic-categorytab-photo-tablets-and-computers.png'
import toolsDiyPhoto from '../img/generated/ic-categorytab-photo-tools-and-diy.png'
import toysPhoto from '../img/generated/ic-categorytab-photo-toys.png'
import tvsAudioPhoto from '../img/generated/ic-categorytab-photo-tv-and-audio.png'
import videoGamesPhoto from '../img/generated/ic-categorytab-photo-video-games.png'
import vintageAntiquesPhoto from '../img/generated/ic-categorytab-photo-vintage-and-antiques.png'
import babyChildIcon from '../img/generated/ic-landing-baby-child.png'
import bicyclesIcon from '../img/generated/ic-landing-bicycles.png'
import communityIcon from '../img/generated/ic-landing-community.png'
import craftsArtIcon from '../img/generated/ic-landing-crafts-art.png'
import everythingElseIcon from '../img/generated/ic-landing-everything-else.png'
import fashionForHimIcon from '../img/generated/ic-landing-fashion-for-him.png'
import fashionForHerIcon from '../img/generated/ic-landing-fasion-for-her.png'
import propertyIcon from '../img/generated/ic-landing-flat-houses.png'
import gardenIcon from '../img/generated/ic-landing-garden.png'
import healthBeautyIcon from '../img/generated/ic-landing-health-beauty.png'
import homeFurnitureIcon from '../img/generated/ic-landing-home-furniture.png'
import jobsIcon from '../img/generated/ic-landing-jobs.png'
import kitchenIcon from '../img/generated/ic-landing-kitchen.png'
import mobilePhonesIcon from '../img/generated/ic-landing-mobile-phones.png'
import musicMoviesBooksIcon from '../img/generated/ic-landing-music-movies-books.png'
import petSuppliesIcon from '../img/generated/ic-landing-pet-supplies.png'
import photographyIcon from '../img/generated/ic-landing-photography-cameras.png'
import scootersCarsIcon from '../img/generated/ic-landing-scooters-cars.png'
import servicesIcon from '../img/generated/ic-landing-services.png'
import sportsOutdoorsIcon from '../img/generated/ic-landing-sports-outdoors.png'
import tabletsComputersIcon from '../img/generated/ic-landing-tablets-computers.png'
import toolsDiyIcon from '../img/generated/ic-landing-tools-diy.png'
import toysIcon from '../img/generated/ic-landing-toys.png'
import tvsAudioIcon from '../img/generated/ic-landing-tv-audio.png'
import videoGamesIcon from '../img/generated/ic-landing-video-games.png'
import vintageAntiquesIcon from '../img/generated/ic-landing-vintage-antiques.png'

type CategoryLook = [shortcutLabel: MessageKey, shortcutIcon: ImageSourcePropType, photo: ImageSourcePropType]

/** The label and the pictures of each category, in the order of the home feed's shortcuts. */
export const CATEGORY_LOOKS: Readonly<Record<string, CategoryLook>> = {
  'baby-child': ['page.feed.landing.bady_child', babyChildIcon, babyChildPhoto],
  bicycles: ['page.feed.landing.bicycles', bicyclesIcon, bicyclesPhoto],
  'scooters-cars': ['page.feed.landing.scooters_cars', scootersCarsIcon, scootersCarsPhoto],
  community: ['page.feed.landing.community', communityIcon, communityPhoto],
  'crafts-art': ['page.feed.landing.crafts_art', craftsArtIcon, craftsArtPhoto],
  'fashion-for-her': ['page.feed.landing.fashio_for_her', fashionForHerIcon, fashionForHerPhoto],
  'fashion-for-him': ['page.feed.landing.fashio_for_him', fashionForHimIcon, fashionForHimPhoto],
  garden: ['page.feed.landing.garden', gardenIcon, gardenPhoto],
  'health-beauty': ['page.feed.landing.health_beauty', healthBeautyIcon, healthBeautyPhoto],
  'home-furniture': ['page.feed.landing.home_furniture', homeFurnitureIcon, homeFurniturePhoto],
  jobs: ['page.feed.landing.jobs', jobsIcon, jobsPhoto],
  kitchen: ['page.feed.landing.kitchen', kitchenIcon, kitchenPhoto],
  'mobile-phones': ['page.feed.landing.mobile_phones', mobilePhonesIcon, mobilePhonesPhoto],
  'music-movies-books': ['page.feed.landing.music_movies_books', musicMoviesBooksIcon, musicMoviesBooksPhoto],
  'pet-supplies': ['page.feed.landing.pet_supplies', petSuppliesIcon, petSuppliesPhoto],
  photography: ['page.feed.landing.photography_cameras', photographyIcon, photographyPhoto],
  property: ['page.feed.landing.property', propertyIcon, propertyPhoto],
  services: ['page.feed.landing.services', servicesIcon, servicesPhoto],
  'sports-outdoors': ['page.feed.landing.sports_outdoors', sportsOutdoorsIcon, sportsOutdoorsPhoto],
  'tablets-computers': ['page.feed.landing.tablets_computers', tabletsComputersIcon, tabletsComputersPhoto],
  'tools-diy': ['page.feed.landing.tools_diy', toolsDiyIcon, toolsDiyPhoto],
  toys: ['page.feed.landing.toys', toysIcon, toysPhoto],
  'tvs-audio': ['page.feed.landing.tv_audio', tvsAudioIcon, tvsAudioPhoto],
  'video-games': ['page.feed.landing.video_games', videoGamesIcon, videoGamesPhoto],
  'vintage-antiques': ['page.feed.landing.vintage_antiques', vintageAntiquesIcon, vintageAntiquesPhoto],
  'everything-else': ['page.feed.landing.everything_else', everythingElseIcon, everythingElsePhoto],
} satisfies Record<CategoryKey, CategoryLook>
