import regular from '@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf'
import bold from '@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf'

// The stand-ins have Arimo's letter widths, so no line moves when the font arrives.
export const fontFamily = 'Arimo, Arial, "Liberation Sans", Helvetica, sans-serif'

export function loadFonts(): void {
  for (const [weight, url] of Object.entries({ 400: regular, 700: bold })) {
    document.fonts.add(new FontFace('Arimo', `url("${url}")`, { weight, display: 'swap' }))
  }
}
