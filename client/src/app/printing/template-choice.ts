import { inject } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { PrintFormType } from '@common/print/form-type';
import { FormDesignerService, type TemplateName } from '@core/api/form-designer.service';
import type { Business } from '@core/models/business';

/** A business's templates of one kind behind "No template", and the one last printed with on this device. */
export class TemplateChoice {
  reportFiles: TemplateName[] = [{ id: 0, name: translator().translate('No-Template') }];
  /** The id of the chosen template; 0 stands for the built-in layout. */
  reportFileId = 0;
  private readonly formDesignerService = inject(FormDesignerService);
  private key = '';

  load(business: Business, type: PrintFormType, key: string): void {
    this.key = `${key}-${business.key}`;
    // Older versions kept one choice for all businesses.
    this.reportFileId = Number(localStorage.getItem(this.key) ?? localStorage.getItem(key)) || 0;
    this.formDesignerService.list(business, type).subscribe((answer) => {
      const templates = Array.isArray(answer) ? answer : [];
      // A remembered template may have been deleted.
      if (!templates.some(({ id }) => id === this.reportFileId)) this.reportFileId = 0;
      this.reportFiles = [this.reportFiles[0], ...templates];
    });
  }

  store(): void {
    if (this.key) localStorage.setItem(this.key, String(this.reportFileId));
  }
}
