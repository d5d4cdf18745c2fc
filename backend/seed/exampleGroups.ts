import type { GroupKind } from '../../contract/groups/groups'

/** People are named by their first names. */
export interface ExampleGroup {
  name: string
  description: string
  kind: GroupKind
  emoji: string
  /** The first is the admin. */
  members: string[]
  says: [who: string, what: string][]
  isPrivate?: true
  /** The listing whose team it is. */
  teamOf?: string
}

// biome-ignore format: a table
const neighbours: Omit<ExampleGroup, 'kind'>[] = [
  { name: 'Alder Street Neighbours', emoji: 'houses', description: 'Borrow a ladder, pass on a pram, find a home for the spare table. For everybody on Alder Street and the lanes around it. Say hello when you join, and please take your listing out once it has gone.',
    members: ['Priya', 'Maya', 'Tom', 'Rosie', 'Arthur', 'Kwame', 'Samira', 'Leo', 'Mei', 'Grace'],
    says: [['Priya', 'Welcome, everybody! The street sale is on the first Saturday of next month.'], ['Arthur', 'I can bring two trestle tables.'], ['Samira', 'Does anybody have a gazebo, in case it rains?'], ['Kwame', 'I do. It only leaks on one side.']] },
  { name: 'Towpath Cycling Club', emoji: 'person-biking', description: 'Easy Sunday rides along the canal, and a place for bikes, parts and kit between them.',
    members: ['Kwame', 'Maya', 'Mei', 'Leo', 'Rosie', 'Arthur'],
    says: [['Kwame', 'Sunday, ten o’clock at the lock as usual.'], ['Mei', 'I’ll be there, with cake.']] },
  { name: 'Marsh Lane Allotments', emoji: 'seedling', description: 'Seeds, seedlings, tools and gluts. Plot holders and windowsill gardeners are equally welcome.',
    members: ['Priya', 'Arthur', 'Grace', 'Kwame', 'Samira'],
    says: [['Grace', 'Spare tomato seedlings by the gate, help yourselves.'], ['Arthur', 'Took three. Thank you!']] },
  { name: 'Second Spin Record Swap', emoji: 'headphone', description: 'Records, books and the things to play them on. We meet once a month to swap.',
    members: ['Leo', 'Arthur', 'Rosie', 'Mei'],
    says: [['Leo', 'This month’s theme: the record that you bought for its cover.']] },
  { name: 'Thursday Games Night', emoji: 'game-die', isPrivate: true, description: 'The usual table. First pick of anything that one of us is selling.',
    members: ['Tom', 'Leo', 'Mei', 'Rosie'],
    says: [['Tom', 'My place this week, from seven.'], ['Rosie', 'I’ll bring the snacks.']] },
  { name: 'Maya’s Moving Crew', emoji: 'package', isPrivate: true, teamOf: 'Green velvet sofa', description: 'Helping Maya to sell up before the move.',
    members: ['Maya', 'Rosie', 'Priya'],
    says: [['Maya', 'Thanks for helping! Could you answer people about the sofa while I’m at work?'], ['Rosie', 'Of course.']] },
]

const FOR_PARENTS = 'Uniforms, books and toys that are outgrown long before they are worn out.'
const FOR_STUDENTS = 'Textbooks, bikes and everything for a first room, from one year to the next.'

// biome-ignore format: a table
const places: [kind: GroupKind, name: string, emoji: string, members: string][] = [
  ['school', 'Larkfield Primary School', 'school', 'Samira Priya Grace Kwame Rosie Arthur Mei'],
  ['school', 'Little Otters Nursery', 'otter', 'Samira Mei Grace Leo'],
  ['school', 'Wrenmoor Academy', 'backpack', 'Grace Kwame Arthur Leo Priya'],
  ['school', 'Buttonwood Infants', 'crayon', 'Rosie Samira Priya'],
  ['school', 'Tidemill Lane Juniors', 'abacus', 'Mei Samira Kwame Rosie'],
  ['school', 'Acorn Corner Nursery', 'teddy-bear', 'Priya Samira Arthur'],
  ['school', 'Hazelbrook High School', 'microscope', 'Arthur Grace Mei Leo Kwame'],
  ['school', 'Paper Kite Pre-School', 'kite', 'Leo Samira Rosie'],
  ['university', 'Eastmarsh University', 'graduation-cap', 'Mei Leo Rosie Kwame Grace Arthur Priya Samira'],
  ['university', 'Ropewalk College of Art', 'artist-palette', 'Rosie Leo Arthur Mei'],
  ['university', 'Fennick Institute of Technology', 'gear', 'Kwame Mei Grace'],
  ['university', 'Wharfside School of Music', 'violin', 'Leo Arthur Rosie'],
]

export const exampleGroups: ExampleGroup[] = [
  ...neighbours.map((group) => ({ ...group, kind: 'normal' as const })),
  ...places.map(([kind, name, emoji, people]): ExampleGroup => {
    const members = people.split(' ')
    const [admin = '', second = ''] = members
    return {
      kind,
      name,
      emoji,
      members,
      description: kind === 'school' ? FOR_PARENTS : FOR_STUDENTS,
      says: [
        [admin, 'Welcome! Put in whatever you no longer need.'],
        [second, 'Good idea. I have a cupboard full.'],
      ],
    }
  }),
]
