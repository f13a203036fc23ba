import { Component, inject, ViewChild } from '@angular/core';
import { type MadeText, madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { PrintFormType } from '@common/print/form-type';
import { readTemplate, templateBounds } from '@common/print/read-template';
import type { FormSection, FormShape } from '@common/print/template';
import type { FieldTreeNode } from '@common/print/template-kinds';
import { FormDesignerService, type TemplateName } from '@core/api/form-designer.service';
import { FileSaveHelper } from '@core/file-save-helper';
import { PageUrl } from '@core/page-url';
import { marked } from '@core/random-id';
import { Questions } from '@core/questions';
import { runRequest } from '@core/run-request';
import { settled } from '@core/saving';
import { type Context, SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FileInputComponent } from '@kit/editors/file-input.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyError, notifySuccess } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { TreeComponent } from '@kit/tree/tree.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { switchMap } from 'rxjs';
import { BehaviourHandler } from './canvas/behaviour-handler';
import { ClipboardHandler } from './canvas/clipboard-handler';
import { PaperComponent } from './canvas/paper.component';
import { DesignerToolbarComponent } from './designer-toolbar.component';
import { DesignerPopupComponent } from './popups/designer-popup.component';
import { PageSettingPopupComponent } from './popups/page-setting-popup.component';
import { type SettableShape, ShapePopupComponent } from './popups/shape-popup.component';
import { formTypes, TemplateListPopupComponent } from './popups/template-list-popup.component';
import { TestPrintComponent } from './popups/test-print.component';

/** The page on which a business draws its own print forms. */
@Component({
  selector: 'app-form-designer',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    DesignerPopupComponent,
    DesignerToolbarComponent,
    FileInputComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    PageSettingPopupComponent,
    PaperComponent,
    RadioGroupComponent,
    ShapePopupComponent,
    TemplateListPopupComponent,
    TestPrintComponent,
    TextBoxComponent,
    TreeComponent,
  ],
  templateUrl: './form-designer.component.html',
  styleUrl: './form-designer.component.scss',
})
export class FormDesignerComponent extends UnsavedChangesTracker {
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly canvas = new BehaviourHandler(inject(UiHelperService).isRtl());
  protected readonly clipboard = new ClipboardHandler(this.canvas);
  protected context!: Context;
  protected loading = false;
  protected popup: 'page' | 'new' | 'list' | 'save' | 'upload' | 'print' | null = null;
  protected currentShape: SettableShape | null = null;
  protected currentSection: FormSection | null = null;
  /** The kind of form that New makes and the list shows. */
  protected selectedFormType = PrintFormType.Invoice;
  protected files: TemplateName[] = [];
  protected filename = '';
  protected readonly formTypes = formTypes;
  protected readonly longestName = templateBounds.name;
  protected readonly dashboard = PageUrl.Dashboard;

  @ViewChild(PaperComponent) protected readonly paper!: PaperComponent;
  private readonly formDesignerService = inject(FormDesignerService);
  private readonly questions = inject(Questions);
  private readonly setLoading = (on: boolean) => (this.loading = on);
  /** The marks of the form on the paper: a repeated save makes no second one, and none writes over somebody else's. */
  private mark = marked({ id: 0 });
  /** The same for a new form that is made of the stored one: until an answer has come, it is the same new one. */
  private copyMark = marked({ id: 0 });
  /** The title under which the form on the paper is stored. */
  private storedName = '';

  constructor() {
    super();
    inject(SessionService)
      .context()
      .subscribe((context) => (this.context = context));
  }

  override hasChanged(): boolean {
    return this.canvas.isDirty;
  }

  override hasChangedDiscardTime(): boolean {
    return this.canvas.isDirty;
  }

  protected get title(): MadeText {
    const t = translator();
    return madeText(`${t.translate('Form-Designer')} - ${t.convertDigits(this.canvas.reportFile.name)}`);
  }

  private get business() {
    return this.context.businessUser.business;
  }

  /** Answers nothing: a `false` would keep the shape that was pressed from taking the keyboard. */
  protected leavePaper({ target, currentTarget }: Event): void {
    if (target === currentTarget) this.canvas.selected.deselectAll();
  }

  /** Opens one of the popups that put another form on the paper. The answer to a save is meant for the present one. */
  protected replace(popup: 'new' | 'list' | 'upload'): void {
    settled()
      .pipe(switchMap(() => this.requestNew()))
      .subscribe(() => (popup === 'list' ? this.loadForms() : (this.popup = popup)));
  }

  protected newForm(): void {
    this.popup = null;
    this.renewMarks();
    this.canvas.newForm(this.selectedFormType);
  }

  protected loadForms(type = this.selectedFormType): void {
    this.selectedFormType = type;
    this.files = [];
    runRequest(this.formDesignerService.list(this.business, type), this.setLoading, (files) => {
      if (type === this.selectedFormType) this.files = files;
      this.popup = 'list';
    });
  }

  /**
   * Opens a stored form. A copy is a new one: saving it leaves the stored one as it is. Until it is there the list covers the
   * paper, on which something might be drawn that would be lost. Who closes the list stays with the form that he or she has.
   */
  protected open(id: number, copy = false): void {
    runRequest(
      this.formDesignerService.get(this.business, id),
      this.setLoading,
      (record) => {
        if (this.popup !== 'list') return;
        this.popup = null;
        if (this.show(record, copy ? 0 : id) && copy) this.canvas.reportFile.name = this.nameOfCopy(record.name);
      },
      () => this.loadForms(),
    );
  }

  protected delete(id: number): void {
    const names = this.files.flatMap((file) => (file.id === id ? file.name : []));
    this.questions.askDelete(names, () =>
      runRequest(
        this.formDesignerService.delete(this.business, id),
        this.setLoading,
        () => {
          this.files = this.files.filter((file) => file.id !== id);
          const wasOpen = id === this.canvas.reportFile.id;
          if (wasOpen) {
            this.renewMarks();
            this.canvas.newForm(PrintFormType.Invoice);
          }
          if (wasOpen || this.files.length === 0) this.popup = null;
        },
        () => this.loadForms(),
      ),
    );
  }

  protected showSave(): void {
    this.filename = this.canvas.reportFile.name;
    this.popup = 'save';
  }

  /** Under another title a stored form may be meant to stay as it was, beside the new one. */
  protected save(): void {
    const { id } = this.canvas.reportFile;
    if (!id || this.filename === this.storedName) return this.send();
    this.messageBox.show({
      title: 'Save',
      text: 'Keep-Form-x-Too',
      textParams: [this.storedName],
      type: 3,
      // The paper holds the stored form until the new one is saved.
      onYes: () => this.send(this.copyMark),
      onNo: () => this.send(),
    });
  }

  private send(mark = this.mark): void {
    const { canvas } = this;
    const [{ revision }, name] = [canvas, this.filename];
    this.popup = null;
    // The form bears its title from now on, also when this save fails.
    canvas.reportFile.name = name;
    canvas.isDirty = true;
    const form = { ...canvas.createReportFile(), ...mark, asksFirst: true };
    const saving = this.follow(this.formDesignerService.save(this.business, form));
    runRequest(saving, this.setLoading, ({ id, stateMark }) => {
      this.storedName = name;
      canvas.reportFile.id = id;
      this.renewMarks(id, stateMark);
      canvas.isDirty = canvas.revision !== revision;
      notifySuccess('Save-Successful', 2000);
    });
  }

  protected showDownload(): void {
    const form = { ...this.canvas.createReportFile(), id: 0 };
    FileSaveHelper.save(new Blob([JSON.stringify(form, null, 2)]), `${form.name}.json`);
  }

  /** Puts an uploaded form on the paper. It is a new one, and not saved yet. */
  protected async startUpload(file: File): Promise<void> {
    const json: unknown = await new Response(file).json().catch(() => null);
    if (!this.show(json, 0)) return;
    this.popup = null;
    this.canvas.dirty();
  }

  protected showShapeSettings(shape: FormShape): void {
    if (shape.type !== 'shape' && !(shape.type === 'text' && shape.readonly)) this.currentShape = shape;
  }

  protected setRepeat(section: FormSection, repeat: number): void {
    section.repeat = repeat;
    this.canvas.history.add();
  }

  protected startDrag(event: PointerEvent): void {
    const id = (event.target as Element).closest('[data-item-id]')?.getAttribute('data-item-id');
    const node = this.canvas.treeNodes.find((one) => one.id === Number(id));
    if (node?.field && event.button === 0 && event.pointerType !== 'touch') this.paper.startDrag(event, node);
  }

  /** Places a field by keys, fingers or a double click, which don't drag. */
  protected place(node: FieldTreeNode, event: Event): void {
    const byMouse = event instanceof PointerEvent && event.pointerType !== 'touch';
    if (!node.field || (byMouse && event.detail !== 2)) return;
    const { section, left, top } = this.canvas.freePlace;
    const { width, height } = this.canvas.toolbarShape; // A dropped field lies around its point.
    this.canvas.dragEnd(section, left + width / 2, top + height / 2, node);
    if (byMouse || event instanceof KeyboardEvent) this.paper.focus();
  }

  /** A title that no other form of the open list has. */
  private nameOfCopy(name: string): string {
    const t = translator();
    const taken = new Set(this.files.map((file) => file.name));
    for (let count = 1; ; count++) {
      const ending = ` - ${t.translate('Copy')}${count > 1 ? ` ${count}` : ''}`;
      const copy = name.slice(0, templateBounds.name - ending.length) + ending;
      if (!taken.has(copy)) return copy;
    }
  }

  private renewMarks(id = 0, stateMark?: string): void {
    this.mark = marked({ id, stateMark });
    this.copyMark = marked({ id: 0 });
  }

  private show(json: unknown, id: number): boolean {
    const template = readTemplate(json);
    if (!template) {
      notifyError('Invalid-Template');
      return false;
    }
    this.storedName = template.name;
    this.renewMarks(id, (json as { stateMark?: string }).stateMark);
    this.canvas.open({ ...template, id });
    return true;
  }
}
