/*
 * Tests the form designer's canvas without a screen, by comparing where shapes stand before and
 * after a command. Most tests call open() to put shapes on an invoice form and then work on them
 * with gestures, the toolbar, the clipboard or the history. Mouse gestures are played by drag(),
 * from points that at() converts from a section to the whole paper. The expected numbers depend on
 * the usual text size of 100 by 24 and on the form's width and section heights.
 */
import { translator } from '@common/localization/translator';
import { PrintFormType } from '@common/print/form-type';
import { type FormShape, newShape } from '@common/print/template';
import { createNew } from '@common/print/template-kinds';
import { BehaviourHandler } from './behaviour-handler';
import { ClipboardHandler } from './clipboard-handler';
import { hitTest } from './geometry';
import {
  drawStart,
  type Gesture,
  moveSelection,
  moveStart,
  resizeSelection,
  resizeStart,
  sectionResizeStart,
  selectStart,
} from './gestures';
import { ToolbarHandler } from './toolbar-handler';

/**
 * The section is an index into the form's sections; without it a shape goes into the first.
 */
type Place = [left: number, top: number, width: number, height: number, section?: number];

/**
 * Opens an invoice form, 748 wide, whose sections are 100 high. All shapes are selected; the first is the active one.
 */
function open(...places: Place[]) {
  const template = createNew(PrintFormType.Invoice, translator());
  for (const [left, top, width, height, section = 0] of places)
    template.sections[section].shapes.push({ ...newShape.text(), left, top, width, height });
  const canvas = new BehaviourHandler(false);
  canvas.open(template);
  // Taken from the canvas and not from the template, because opening a form clones its sections.
  // The array is a snapshot: it keeps its order when shapes are rearranged or change sections, so
  // places() lists them as they were first.
  const { shapes } = canvas;
  canvas.selected.set(shapes, shapes[0]);
  // The section is added only if it isn't the first, so four numbers in an expectation also say
  // that the shape is in section 0.
  const placeOf = (shape: FormShape) => {
    const section = canvas.sections.indexOf(canvas.sectionOf(shape));
    return [shape.left, shape.top, shape.width, shape.height, ...(section ? [section] : [])];
  };
  /** The place on the paper of a point in a section. */
  const at = (x: number, y: number, section = 0) => ({ x, y: y + canvas.topOf(canvas.sections[section]) });
  // Tests pass canvas.shapes to places() where the paper holds other shapes than at the start, as
  // after drawing, pasting or undoing.
  return { canvas, shapes, at, toolbar: new ToolbarHandler(canvas), places: (of = shapes) => of.map(placeOf) };
}

/**
 * Without points the gesture ends where it began, which makes it a click.
 */
function drag(gesture: Gesture, ...points: { x: number; y: number }[]): void {
  for (const point of points) gesture.move(point);
  gesture.end();
}

// The middle is 0 and the corners and edges follow as 1 to 8, so 5 is the bottom right corner,
// which the resizing test below takes hold of.
it('finds the handles clockwise from the top left corner', () => {
  const points = [
    [50, 12],
    [3, 3],
    [50, 3],
    [97, 3],
    [97, 12],
    [97, 21],
    [50, 21],
    [3, 21],
    [3, 12],
  ];
  expect(points.map(([x, y]) => hitTest(newShape.shape(), x, y))).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8]);
});

it('names the fields of an opened form anew, and unbinds those that its kind has not', () => {
  const { canvas } = open();
  const template = createNew(PrintFormType.Invoice, translator());
  // The wrong repeatable flag is set on purpose: opening a form marks its sections by the form's
  // type, whatever the template says.
  Object.assign(template.sections[2], {
    repeatable: false,
    shapes: ['I_Number', 'CP_Payee'].map((dataField) => ({ ...newShape.text(), dataField })),
  });
  canvas.open(template);
  expect(canvas.sections[2]).toMatchObject({
    repeatable: true,
    shapes: [
      { text: '@Number', tooltip: 'Invoice : Number' },
      { text: '@????', dataField: '' },
    ],
  });
  expect(canvas.isDirty).toBe(false);
});

// Left to right, a drop at 30, 40 would put the value at -20, but the caption needs 100 before it:
// the value goes to 100 and the caption to 0, both at 40 - 12 = 28. Right to left, the value can
// be at most at 748 - 100 - 100 = 548, with the caption at 648; the top of 3 - 12 = -9 becomes 0.
it.each([
  [false, 30, 40, [100, 28], [0, 28]],
  [true, 740, 3, [548, 0], [648, 0]],
])('drops a field with room for its caption (right to left: %s)', (rtl, x, y, value, label) => {
  const canvas = new BehaviourHandler(rtl);
  canvas.dragEnd(canvas.sections[0], x, y, canvas.treeNodes[6]);
  expect(canvas.shapes.map(({ left, top }) => [left, top])).toEqual([value, label]);
  expect(canvas.selected.activeShape).toMatchObject({ dataField: 'I_Number', readonly: true });
});

describe('gestures', () => {
  it('move a group as far as all of it fits, and on into the next section', () => {
    const { canvas, at, places } = open([100, 10, 50, 20], [30, 40, 50, 50]);
    // The pointer goes 110 left and 75 down, but the second shape has only 30 on its left and 10
    // below it, so both shapes move by just that much.
    drag(moveStart(canvas, at(110, 20)), at(0, 95));
    expect(places()).toEqual([
      [70, 20, 50, 20],
      [0, 50, 50, 50],
    ]);
    // Lower than the group, which reaches from 20 to 100. On entering, the section grows to these
    // 80, and both tops drop by 20, to 0 and 30.
    canvas.sections[1].height = 30;
    drag(moveStart(canvas, at(80, 30)), at(80, 5, 1));
    expect([places(), canvas.sections[1].height]).toEqual([
      [
        [70, 0, 50, 20, 1],
        [0, 30, 50, 50, 1],
      ],
      80,
    ]);
    canvas.history.undo();
    expect(places(canvas.shapes)).toEqual([
      [70, 20, 50, 20],
      [0, 50, 50, 50],
    ]);
  });

  it('turn a shape over that is resized past its other edge; keys stop there', () => {
    const { canvas, at, places } = open([0, 50, 50, 20]);
    // Pulled up by 110, the height of 20 turns negative: the old top edge at 50 becomes the
    // bottom, and the new top stops at 0, the section's edge.
    drag(resizeStart(canvas, at(50, 70), 5), at(60, -40));
    expect(places()).toEqual([[0, 0, 60, 50]]);
    // At the left edge nothing can move, hence false. The resizing does change something: the
    // width stops at 0 instead of turning over, and the height at the section's 100.
    expect([moveSelection(canvas, -10, 0), resizeSelection(canvas, -100, 100)]).toEqual([false, true]);
    expect(places()).toEqual([[0, 0, 0, 100]]);
  });

  it('select what a band overlaps, in any section, and nothing by a click', () => {
    const { canvas, at, shapes } = open([0, 0, 50, 20], [50, 0, 50, 20], [0, 0, 50, 20, 1]);
    canvas.selected.deselectAll();
    drag(selectStart(canvas, at(10, 10)), at(11, 11));
    expect(canvas.selected.selection).toEqual([]);
    // The band is one wide, from 49 to 50, and runs down into the next section. The second shape
    // begins at 50, so it is only touched and stays unselected.
    drag(selectStart(canvas, at(50, 10)), at(49, 10, 1));
    expect(canvas.selected.selection.map((shape) => shapes.indexOf(shape))).toEqual([0, 2]);
  });

  it('draw a shape, of its usual size by a click, and keep a section as high as its shapes', () => {
    const { canvas, at, places } = open();
    drag(drawStart(canvas, 'circle', canvas.sections[0], at(40, 40)), at(10, 70));
    // A click at 700 leaves too little room for a width of 100, so the text is moved to 648. Its
    // bottom at 90 + 24 = 114 is then the least height to which the section can be dragged.
    drag(drawStart(canvas, 'text', canvas.sections[0], at(700, 90)));
    expect(places(canvas.shapes)).toEqual([
      [10, 40, 30, 30],
      [648, 90, 100, 24],
    ]);
    drag(sectionResizeStart(canvas, canvas.sections[0], at(0, 120)), at(0, 0));
    expect(canvas.sections[0].height).toBe(114);
  });
});

describe('the toolbar', () => {
  // The first is the active shape, which the others follow. The odd width of 31 brings in
  // rounding, and the height of 80 makes the third shape run into the paper's top when bottoms are
  // aligned.
  const three: Place[] = [
    [100, 50, 20, 20],
    [0, 0, 31, 20],
    [300, 200, 20, 80],
  ];
  // Centering on 110 puts the second shape at 94.5, rounded to 95. Even gaps share what the
  // heights leave free: 280 - 120 = 160 makes two gaps of 80, so the active shape moves to 100.
  // Widening adds 5 for each place away from the active shape, so 300 becomes 305 and 400 becomes
  // 410, while the shape at 0 can't go further left.
  it.each<[string, (toolbar: ToolbarHandler) => void, Place[], number[][]]>([
    [
      'centers',
      (toolbar) => toolbar.setAlign('center'),
      three,
      [
        [100, 50, 20, 20],
        [95, 0, 31, 20],
        [100, 200, 20, 80],
      ],
    ],
    [
      'aligns bottoms',
      (toolbar) => toolbar.setAlign('bottom'),
      three,
      [
        [100, 50, 20, 20],
        [0, 50, 31, 20],
        [300, 0, 20, 80],
      ],
    ],
    [
      'aligns tops across sections',
      (toolbar) => toolbar.setAlign('top'),
      [
        [0, 9, 20, 20],
        [40, 60, 20, 20, 1],
      ],
      [
        [0, 9, 20, 20],
        [40, 9, 20, 20],
      ],
    ],
    [
      'sizes within the paper',
      (toolbar) => toolbar.setSize('width'),
      [
        [0, 0, 200, 20],
        [700, 0, 20, 30],
      ],
      [
        [0, 0, 200, 20],
        [548, 0, 200, 30],
      ],
    ],
    [
      'evens gaps',
      (toolbar) => toolbar.setSpace('vsequal'),
      three,
      [
        [100, 100, 20, 20],
        [0, 0, 31, 20],
        [300, 200, 20, 80],
      ],
    ],
    [
      'widens gaps',
      (toolbar) => toolbar.setSpace('hsincrease'),
      [...three, [400, 0, 20, 20]],
      [
        [100, 50, 20, 20],
        [0, 0, 31, 20],
        [305, 200, 20, 80],
        [410, 0, 20, 20],
      ],
    ],
    [
      'closes gaps',
      (toolbar) => toolbar.setSpace('hsremove'),
      three,
      [
        [100, 50, 20, 20],
        [69, 0, 31, 20],
        [120, 200, 20, 80],
      ],
    ],
  ])('%s around the active shape', (_, command, before, after) => {
    const { canvas, toolbar, places } = open(...before);
    command(toolbar);
    expect([places(), canvas.isDirty]).toEqual([after, true]);
  });

  // The digits are the shapes' first numbers in their new order, starting from 0123 with 2 active.
  // Here back goes one place and backward all the way; with a single shape above, front and
  // forward come to the same.
  it.each([
    ['front', '0132'],
    ['forward', '0132'],
    ['back', '0213'],
    ['backward', '2013'],
  ] as const)('puts the active shape %s', (kind, order) => {
    const { canvas, toolbar, shapes } = open(...three, [0, 0, 9, 9]);
    canvas.selected.set(shapes, shapes[2]);
    toolbar.setArrange(kind);
    expect(canvas.shapes.map((shape) => shapes.indexOf(shape)).join('')).toBe(order);
  });

  it('gives all the selected its own value, and what is for texts only to those', () => {
    const { canvas, toolbar, shapes } = open([0, 0, 9, 9]);
    const box = canvas.createShape('rectangle');
    canvas.sections[0].shapes.push(box);
    // Bold beforehand, to show that the command gives one value to all the selected and doesn't
    // switch each of them over: the text stays bold and the box becomes so.
    Object.assign(shapes[0], { fontBold: true, rotation: 90 });
    canvas.selected.set(canvas.shapes);
    toolbar.setFontBold();
    toolbar.rotate();
    expect(shapes[0]).toMatchObject({ fontBold: true, rotation: 45 });
    // The whole box is compared, so a rotation meant for texts would show up here.
    expect(box).toEqual({ ...newShape.shape(), fontBold: true });
  });
});

it('pastes into the section of the same key, or the first, also in another form', () => {
  const { canvas, places } = open([600, 5, 100, 20, 2], [10, 5, 50, 20, 7]);
  const clipboard = new ClipboardHandler(canvas);
  canvas.shapes[1].dataField = 'I_Number';
  clipboard.cut();
  expect(canvas.shapes).toEqual([]);
  canvas.newForm(PrintFormType.Check);
  clipboard.paste();
  expect(canvas.shapes.map(({ dataField }) => dataField)).toEqual(['', '']);
  // The first shape's section has no counterpart in the new form, so it lands in section 0, moved
  // from 600 to 491 to fit the paper. The other finds its section's key again, at index 1 instead
  // of 7.
  expect(places(canvas.shapes)).toEqual([
    [491, 5, 100, 20],
    [10, 5, 50, 20, 1],
  ]);
});

it('undoes 49 steps, keeps the id of a form saved meanwhile, and forgets what a new step has replaced', () => {
  const { canvas } = open([0, 0, 9, 9]);
  // Every move is a step of its own. Of the 60, the history can take back 49, which leaves the
  // shape at 60 - 49 = 11; the surplus undos do nothing.
  for (let step = 0; step < 60; step++) moveSelection(canvas, 1, 0);
  canvas.reportFile.id = 7;
  for (let step = 0; step < 60; step++) canvas.history.undo();
  expect([canvas.shapes[0].left, canvas.reportFile.id]).toEqual([11, 7]);
  canvas.history.redo();
  canvas.history.add();
  expect([canvas.shapes[0].left, canvas.history.canRedo]).toEqual([12, false]);
});
