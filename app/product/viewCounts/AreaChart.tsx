import { area, curveMonotoneX, line } from 'd3-shape'
import { useState } from 'react'
import { type GestureResponderEvent, type PointerEvent, StyleSheet, View } from 'react-native'
import Svg, { Circle, Line, Path } from 'react-native-svg'
import { TOLVANE_GREEN } from '../../store/vocabulary/colors'
import { FixedSizeText } from '../../ui/FixedSizeText'
import { color, radius, space, typography } from '../../ui/theme'
import { axisTicks } from './axisTicks'

const MARGIN = { top: 56, right: 30, bottom: 28, left: 44 }
const TICK_WIDTH = 56
const TOOLTIP = { top: 6, width: 96 }

interface Props<X extends string, Y extends string, Datum> {
  /** In the order of the x axis, on which they stand evenly spaced. */
  data: readonly Datum[]
  dataX: X
  dataY: Y
  height: number
  tickValues: readonly string[]
  tickFormat(value: string, position: number): string
  /** The tooltip of the point nearest to the finger. Together they are what assistive technology reads. */
  labelsFormat(datum: Datum): string
}

export function AreaChart<
  X extends string,
  Y extends string,
  Datum extends Record<X, string> & Record<Y, number>,
>({ data, dataX, dataY, height, tickValues, tickFormat, labelsFormat }: Props<X, Y, Datum>) {
  const [width, setWidth] = useState(0)
  const [activeValue, setActiveValue] = useState<string>()

  const levels = axisTicks(data.map((datum) => datum[dataY]))
  const [floor, end] = [height - MARGIN.bottom, width - MARGIN.right]
  const pitch = (end - MARGIN.left) / Math.max(data.length - 1, 1)
  const xOf = (value: string) => MARGIN.left + data.findIndex((datum) => datum[dataX] === value) * pitch
  const yOf = (value: number) => floor - (value / Math.max(...levels)) * (floor - MARGIN.top)
  const points = data.map((datum): [number, number] => [xOf(datum[dataX]), yOf(datum[dataY])])
  const active = data.find((datum) => datum[dataX] === activeValue)

  const track = (x: number) => {
    const nearest = Math.min(Math.max(Math.round((x - MARGIN.left) / pitch), 0), data.length - 1)
    setActiveValue(data[nearest]?.[dataX])
  }
  const onTouch = ({ nativeEvent }: GestureResponderEvent) => track(nativeEvent.locationX)

  const renderMarker = (x: number, y: number) => (
    <>
      <Line x1={x} x2={x} y1={TOOLTIP.top} y2={floor} stroke="black" strokeOpacity={0.3} />
      <Circle cx={x} cy={y} r={5} fill={color.success} stroke={color.surface} strokeWidth={2} />
    </>
  )

  const renderDrawing = () => (
    <View style={styles.drawing}>
      <Svg width={width} height={height}>
        {levels.map((level) => (
          <Line
            key={level}
            x1={MARGIN.left}
            x2={end}
            y1={yOf(level)}
            y2={yOf(level)}
            stroke={level === 0 ? color.border : color.hairline}
          />
        ))}
        <Path
          d={area().y0(floor).curve(curveMonotoneX)(points) ?? ''}
          fill={TOLVANE_GREEN}
          fillOpacity={0.2}
        />
        <Path
          d={line().curve(curveMonotoneX)(points) ?? ''}
          fill="none"
          stroke={TOLVANE_GREEN}
          strokeWidth={2.5}
        />
        {active && renderMarker(xOf(active[dataX]), yOf(active[dataY]))}
      </Svg>
      {levels.map((level) => (
        <FixedSizeText
          key={level}
          style={[styles.level, { top: yOf(level) - typography.caption.lineHeight / 2 }]}
        >
          {level}
        </FixedSizeText>
      ))}
      {tickValues.map((value, position) => (
        <FixedSizeText key={value} style={[styles.tick, { left: xOf(value) - TICK_WIDTH / 2 }]}>
          {tickFormat(value, position)}
        </FixedSizeText>
      ))}
      {active && (
        <FixedSizeText
          style={[
            styles.tooltip,
            {
              left: Math.min(
                Math.max(xOf(active[dataX]) - TOOLTIP.width / 2, space.xs),
                width - TOOLTIP.width - space.xs,
              ),
            },
          ]}
        >
          {labelsFormat(active)}
        </FixedSizeText>
      )}
    </View>
  )

  return (
    <View
      accessible
      role="img"
      aria-label={data.map(labelsFormat).join(', ')}
      style={{ height }}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={() => true}
      onResponderGrant={onTouch}
      onResponderMove={onTouch}
      onPointerMove={({ nativeEvent }: PointerEvent) => track(nativeEvent.offsetX)}
    >
      {width > 0 && renderDrawing()}
    </View>
  )
}

const label = { ...typography.caption, position: 'absolute' } as const

const styles = StyleSheet.create({
  drawing: { pointerEvents: 'none', userSelect: 'none' },
  level: { ...label, left: 0, width: MARGIN.left - space.s, textAlign: 'right' },
  tick: { ...label, bottom: space.xs, width: TICK_WIDTH, textAlign: 'center' },
  tooltip: {
    ...label,
    ...TOOLTIP,
    padding: space.xs,
    borderRadius: radius.control,
    textAlign: 'center',
    color: color.onBrand,
    backgroundColor: color.heading,
  },
})
