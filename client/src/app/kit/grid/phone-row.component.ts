/*
 * Draws a grid row as one cell that spans a face and a list that unfolds. `places` tells for the
 * whole table which columns go where; `sortOut` then decides for this row which notes fit and what
 * is left for the list. Values, wherever they stand, go through the one `cells` template, which
 * adds signs and calls itself for a column that stays behind another. Clicks and the space key
 * both end in `tap`, which passes them to a command nearby or folds the list. The component
 * provides itself as `GridRowComponent`, so code that asks for that class finds it too.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { translator } from '@common/localization/translator';
import { IconComponent } from '@kit/icons/icon.component';
import { isNumber, WholeNumbersDirective } from '../whole-numbers.directive';
import type { GridColumn } from './grid-column';
import { GridRowComponent } from './grid-row.component';
import type { RowPlaces } from './row-places';

/** The number of a row's notes for which there is room. */
const noteCount = 3;
/** Half of the height and width that a finger needs. */
const reach = 22;

/** A row where there is no room for the table. It has two lines, and all else below them after a tap. */
@Component({
  selector: 'tr[lgPhoneRow]',
  imports: [IconComponent, NgTemplateOutlet, WholeNumbersDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [{ provide: GridRowComponent, useExisting: PhoneRowComponent }],
  template: `
    @let sorted = sortOut();
    <td
      [tabIndex]="current ? 0 : -1"
      [attr.aria-expanded]="sorted.more.length ? open : null"
      (click)="tap($event)"
      (keydown.space)="tap($event)"
    >
      <div class="face">
        @if (selectText) {
          <label class="tick">
            <input type="checkbox" [checked]="selected" [attr.aria-label]="selectText" />
          </label>
        }
        <div class="lines">
          <div class="line">
            <div class="title" [class.branch]="branch" [style.--level]="branch?.level">
              @if (branch && branch.expanded !== null) {
                <lg-icon
                  class="twig"
                  [class.turns]="!branch.expanded"
                  [name]="branch.expanded ? 'chevrondown' : 'chevronright'"
                />
              }
              <div class="lg-cut lg-name">
                <ng-container *ngTemplateOutlet="cells; context: { $implicit: places.title }" />
              </div>
            </div>
            <div class="figure">
              <ng-container *ngTemplateOutlet="cells; context: { $implicit: filled(places.figure) }" />
            </div>
          </div>
          @if (sorted.notes.length || places.second.length) {
            <div class="line">
              <div class="notes">
                @for (column of sorted.notes; track column.id) {
                  <span class="lg-cut" [class.whole]="isNumber(column)">
                    @if (column.options.noteLabel) {
                      {{ text(column.options.noteLabel) }}&ngsp;
                    }
                    <ng-container *ngTemplateOutlet="cells; context: { $implicit: [column] }" />
                  </span>
                }
              </div>
              @if (places.second.length) {
                <div class="second">
                  <ng-container *ngTemplateOutlet="cells; context: { $implicit: filled(places.second) }" />
                </div>
              }
            </div>
          }
          @for (band of places.bands; track band.name) {
            <div class="line band">
              <span class="notes">{{ text(band.name) }}</span>
              @for (column of band.columns; track column.id) {
                <span class="second"><ng-container *ngTemplateOutlet="cells; context: { $implicit: [column] }" /></span>
              }
            </div>
          }
        </div>
        @for (column of places.commands; track column.id) {
          <div class="command"><ng-container *ngTemplateOutlet="cells; context: { $implicit: [column] }" /></div>
        }
      </div>
      @if (open && sorted.more.length) {
        <dl>
          @for (column of sorted.more; track column.id) {
            <div>
              <dt>{{ column.fullCaption }}</dt>
              <dd><ng-container *ngTemplateOutlet="cells; context: { $implicit: [column] }" /></dd>
            </div>
          }
        </dl>
      }
    </td>

    <ng-template #cells let-columns>
      @for (column of columns; track column.id) {
        <span>
          <span [className]="valueClass(column)">
            @if (column.template) {
              <ng-container [ngTemplateOutlet]="column.template" [ngTemplateOutletContext]="content(column)" />
            } @else if (cutWithCare.test(column.text(data))) {
              <span [lgWholeNumbers]="column.text(data)"></span>
            } @else {
              {{ column.text(data) }}
            }
          </span>
          @if (column.options.sign && column.shown(data)) {
            &ngsp;<span [className]="'sign ' + column.options.cssClass">{{
              text(column.options.sign, column.read(data))
            }}</span>
          }
          @if (column.shown(data) && places.behind.get(column); as next) {
            &ngsp;<ng-container *ngTemplateOutlet="cells; context: { $implicit: [next] }" />
          }
        </span>
      }
    </ng-template>
  `,
  styleUrl: './phone-row.component.scss',
})
export class PhoneRowComponent<R = any> extends GridRowComponent<R> {
  /**
   * These must be the same column objects as in `columns`, not copies: `sortOut` matches the two
   * by identity, and a copy would drop out of the row.
   */
  @Input({ required: true }) places!: RowPlaces<R>;

  /**
   * Holds the data of the unfolded row instead of a flag, so that a component that gets another
   * row's data is folded without a reset.
   */
  private opened: R | null = null;
  protected readonly text = (key: Message, count?: unknown) => translator().translate(key, count);

  protected get open() {
    // Opened for one row and then given another, this is false. A new object for the same record
    // counts as another row, too.
    return this.opened === this.data;
  }

  /**
   * Takes clicks and the space key. The order of the checks matters: first what handles itself,
   * then a command close by, and only then the folding.
   */
  protected tap(event: Event) {
    const target = event.target as Element;
    // A click on a control or twig is left to that control and to handlers further up. Space
    // counts only with the focus on the cell itself; otherwise it would take the key from a button
    // or checkbox inside.
    if (event.type === 'click' ? target.closest('a, button, input, label, .twig') : !target.matches('td')) return;
    // A key event has no coordinates, but its `detail` is 0, so `commandAt` returns before it
    // reads them.
    const command = commandAt(event as MouseEvent);
    if (command) {
      // The tap is replaced by a click on the command, so handlers above must not see both. The
      // new click bubbles through this cell again and ends at the check for controls, which keeps
      // this from looping.
      event.stopPropagation();
      return command.click();
    }
    // With nothing to unfold the event goes on untouched, and space keeps its default.
    if (!this.sortOut().more.length) return;
    // Space would scroll the page, and handlers above would get the key as well. A click is let
    // through to them.
    if (event.type !== 'click') {
      event.preventDefault();
      event.stopPropagation();
    }
    this.opened = this.open ? null : this.data;
  }

  /** Finds the notes for which there is room, as the columns stand, and what the row has beside them. */
  protected sortOut() {
    // The order of `notes` says which are wanted most, so it decides who gets in. With notes a, b,
    // c, d, e and b empty, the filled ones are a, c, d, e: the row shows a, c, d, and e joins
    // `more`.
    const { notes, more } = this.places;
    const filled = notes.filter((column) => this.has(column));
    const shown = new Set(filled.slice(0, noteCount));
    const others = new Set([...filled.slice(noteCount), ...more.filter((column) => this.has(column))]);
    // Filtering `columns` puts both lists in the table's present order, whatever the order in
    // which they were wanted.
    return {
      notes: this.columns.filter((column) => shown.has(column)),
      more: this.columns.filter((column) => others.has(column)),
    };
  }

  /** The columns that the row fills: of debit and credit the side that the row is on; both where it has both. */
  protected filled(columns: GridColumn<R>[]) {
    // With debit empty and credit 50 only credit is left. A 0 counts as empty here, unlike in
    // `has`. If nothing is filled, the first column still stands for the place; no columns give an
    // empty list.
    const filled = columns.filter((column) => column.shown(this.data));
    return filled.length ? filled : columns.slice(0, 1);
  }

  private has(column: GridColumn<R>) {
    // Spelled out instead of a test for truth, so that 0 counts as a value. False is left out: a
    // box that isn't ticked gets no line.
    const value = column.shown(this.data);
    return value !== null && value !== undefined && value !== '' && value !== false;
  }

  /** Whether the row has a number there: a cut code would be another one, too. */
  protected isNumber(column: GridColumn<R>) {
    // For a column of text this is decided row by row, from the text shown.
    return column.holdsFigures || (column.holdsText && isNumber(column.text(this.data)));
  }

  protected valueClass(column: GridColumn<R>) {
    // No space is put before the last part, so `signClass` has to bring its own when it returns a
    // class.
    return `${column.options.cssClass ?? ''}${column.holdsFigures ? ' figures' : ''}${this.signClass(column)}`;
  }
}

/** Finds the link or command of a row that a tap beside it means: it is no larger than its text. */
function commandAt({ currentTarget, clientX, clientY, detail }: MouseEvent): HTMLElement | undefined {
  if (!detail) return; // Keys, and clicks that no finger has made, have no place.
  // Takes in the commands of the unfolded list as well, since it searches the whole cell.
  const distances = [...(currentTarget as Element).querySelectorAll<HTMLElement>('a, button')].map((command) => {
    const { left, top, width, height } = command.getBoundingClientRect();
    // Half the size beyond `reach` is taken off, so a command answers within its own box or 22
    // pixels around its centre, whichever is larger. One 20 wide with its centre at 100 gives 18
    // for a tap at 118, which is near enough. One 100 wide gives 50 - 28 = 22 at its edge, 150,
    // and 32 at 160, which is too far.
    const across = Math.abs(left + width / 2 - clientX) - Math.max(width / 2 - reach, 0);
    const along = Math.abs(top + height / 2 - clientY) - Math.max(height / 2 - reach, 0);
    // The larger of the two must be within reach, so a tap in line with a command but far to its
    // side doesn't count.
    return { command, distance: Math.max(across, along) };
  });
  // At equal distance the command that comes first in the cell wins, as the sort is stable.
  // Without commands `nearest` is undefined, the comparison is false, and so is nothing returned.
  const [nearest] = distances.sort((a, b) => a.distance - b.distance);
  return nearest?.distance <= reach ? nearest.command : undefined;
}
