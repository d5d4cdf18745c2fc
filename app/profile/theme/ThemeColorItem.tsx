import { PureComponent } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import arrowDown from '../../img/generated/ic_arrow_down.png'
import arrowUp from '../../img/generated/ic_arrow_up.png'
import arrowRight from '../../img/generated/ic_edit_profile_arrow.png'
import { StepSlider } from '../../ui/forms/StepSlider'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color as appColor, space, TOUCH_TARGET, typography } from '../../ui/theme'
import type { ThemeKey } from '../shop/shopColors'
import { colorOf, SHOP_THEME_BASE_COLORS, type Shade, shadeOf } from './palette'

const LIGHTNESS_STEPS = 20
const LAST_STEP = LIGHTNESS_STEPS - 1
const DOTS_IN_ROW = 6

/** A disc, or when active a ring around a smaller one. The grey edge keeps white visible. */
function ColorDot({ color, isActive }: { color: string; isActive?: boolean }) {
  return (
    <View style={[styles.dot, { borderColor: color, backgroundColor: isActive ? appColor.surface : color }]}>
      {isActive && <View style={[styles.core, { backgroundColor: color }]} />}
    </View>
  )
}

export function ResetButton({ all, onPress }: { all?: boolean; onPress(): void }) {
  return (
    <Touchable hasText hitSlop={10} style={styles.reset} onPress={() => onPress()}>
      <MFText
        mfKey={`page.customize_my_shop.button.${all ? 'reset_all' : 'reset'}`}
        style={styles.resetText}
      />
    </Touchable>
  )
}

interface Props {
  themKey: ThemeKey
  color: string
  defaultColor?: string
  iconSource: ImageSourcePropType
  /** The shop shows another shade, since this one could not be read on its ground. */
  isAdjusted?: boolean
  isPlaceholder?: boolean
  onColorChange?(themKey: ThemeKey, color: string): void
}

interface State {
  collapse: boolean
  /** The shade that was picked. The colour alone may not tell it: black is the darkest shade of every base colour. */
  picked?: Shade & { color: string }
}

/** One colour of a theme, with its picker below. */
export class ThemeColorItem extends PureComponent<Props, State> {
  override state: State = { collapse: true }

  private pick(shade: Shade, color = colorOf(shade)) {
    this.setState({ picked: { ...shade, color } })
    this.props.onColorChange?.(this.props.themKey, color)
  }

  private renderPicker() {
    const { color, defaultColor, isAdjusted } = this.props
    const { picked } = this.state
    const { mainColor, lightness } = picked?.color === color ? picked : shadeOf(color)
    const atStep = (step: number) => ({ mainColor, lightness: step / LAST_STEP })
    return (
      <View style={styles.picker}>
        {defaultColor && <ResetButton onPress={() => this.pick(shadeOf(defaultColor))} />}
        <View
          role="radiogroup"
          aria-label={translate(`page.customize_my_shop.item.${this.props.themKey}`)}
          style={styles.dots}
        >
          {SHOP_THEME_BASE_COLORS.map((base) => (
            <Touchable
              key={base.name}
              role="radio"
              aria-checked={base.color === mainColor}
              mfKeyLabel={`page.customize_my_shop.color.${base.name}`}
              style={styles.choice}
              onPress={() => this.pick(shadeOf(base.color), base.color)}
            >
              <ColorDot color={base.color} isActive={base.color === mainColor} />
            </Touchable>
          ))}
        </View>
        <StepSlider
          steps={LIGHTNESS_STEPS}
          value={Math.round(lightness * LAST_STEP)}
          label={translate('page.customize_my_shop.lightness')}
          valueText={`${Math.round(lightness * 100)}%`}
          trackColors={Array.from({ length: LIGHTNESS_STEPS }, (_, step) => colorOf(atStep(step)))}
          onValueChange={(step) => this.pick(atStep(step))}
        />
        {isAdjusted && <MFText mfKey="page.customize_my_shop.adjusted" style={styles.note} />}
      </View>
    )
  }

  override render() {
    const { themKey, color, iconSource, isPlaceholder } = this.props
    const { collapse } = this.state
    const bar = (arrow: ImageSourcePropType) => (
      <View style={styles.bar}>
        <Icon source={iconSource} />
        <MFText mfKey={`page.customize_my_shop.item.${themKey}`} style={styles.title} />
        <ColorDot color={color} isActive />
        <Icon source={arrow} />
      </View>
    )
    if (isPlaceholder) return bar(arrowRight)
    return (
      <View>
        <Touchable
          hasText
          feedback="highlight"
          aria-expanded={!collapse}
          onPress={() => this.setState({ collapse: !collapse })}
        >
          {bar(collapse ? arrowDown : arrowUp)}
        </Touchable>
        {!collapse && this.renderPicker()}
      </View>
    )
  }
}

const faintEdge = { boxShadow: '0 0 0 1px rgba(0, 0, 0, 0.12)' }

const styles = StyleSheet.create({
  bar: {
    minHeight: 49,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderBottomWidth: 1,
    borderColor: appColor.hairline,
  },
  title: { ...typography.body, flex: 1, color: appColor.heading },
  picker: { paddingHorizontal: space.l, paddingVertical: space.m, backgroundColor: appColor.ground },
  dots: { flexDirection: 'row', flexWrap: 'wrap' },
  choice: {
    width: `${Math.floor(1000 / DOTS_IN_ROW) / 10}%`,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: {
    ...faintEdge,
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  core: { ...faintEdge, width: 16, height: 16, borderRadius: 8 },
  note: { ...typography.caption, textAlign: 'center' },
  reset: { alignSelf: 'flex-end' },
  resetText: { ...typography.small, fontWeight: 'bold', color: appColor.brandText },
})
