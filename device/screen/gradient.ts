export {
  LinearGradient as GradientView,
  type LinearGradientProps as GradientViewProps,
} from 'expo-linear-gradient'
