export class FinancialYear {
  key = '';
}
