import { Injectable } from '@angular/core';
import { PricingRule } from '../../database/entities/products/pricing-rule';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class PricingRuleService extends BaseRemoteModelService<PricingRule> {
  readonly modelType = PricingRule;
  readonly tableAlias = 'pricing_rules';
  readonly modelApiPath = 'pricing-rules';
  readonly modelStorageKey = 'pricing-rules';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by ids';
}
