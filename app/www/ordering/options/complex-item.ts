import { normalizeItemReceteFromNote } from '../../checks/left-out-ingredients';
import { isGift, isItemIkram } from '../../checks/line-flags';
import { LineRecord } from '../../checks/line-record';
import { GIFT_PRICE } from '../../checks/line-totals';
import { portionOf, resolveSelectedAlternate } from '../../checks/options/alternates';
import { cloneIlaveler } from '../../checks/options/ilaveler';
import { choiceNote } from '../../checks/options/choice-note';
import { wishIn } from '../../checks/options/note-labels';
import { getItemExtras } from '../../checks/options/option-prices';
import {
  ProductAlternate,
  ProductIlave,
  ProductSorgu,
  ReceteItem,
  SorguType,
  cloneList,
  findMatchingType,
  isSameChoice,
  receteOf,
  substituteOf,
} from '../../checks/options/option-records';
import { answersInNote, answersOf, buildSorguNote, isSingleChoice } from '../../checks/options/sorgus';
import { roundMoney } from '../../core/formats/round-money';
import { amountOf, isSet, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import {
  applyFreeExtras,
  ilaveGroupOf,
  isIlaveGroupMaxReached,
  isLimited,
  markIlaveSelectionOrder,
} from './free-extras';

/** A product while its options are chosen. Every change gives a new one. */
export type ComplexItem = LineRecord & {
  readonly name: string;
  /** Of one unit, options included. */
  readonly price: number;
  /** Of one unit without options. */
  readonly _price: number;
  readonly alternates: readonly ProductAlternate[];
  readonly alternate?: ProductAlternate;
  readonly ilaveler: readonly ProductIlave[];
  readonly sorgus: readonly ProductSorgu[];
  /** For what an edited line was sold without its options, when somebody has typed it or the guest has ordered it. */
  readonly kept?: KeptPrice;
};

interface KeptPrice {
  readonly base: number;
  /** Another one has its own price. */
  readonly portion: unknown;
  readonly isTyped: boolean;
}

/** Something to choose decides whether a tap orders at once. */
export const hasComplexOptions = (product: LineRecord): boolean =>
  [product.sorgus, product.alternates, product.ilaveler].some((choices) => listOf(choices).length > 0) ||
  !!product['alternate'] ||
  removableRecete(product).length > 0;

export const removableRecete = (product: LineRecord): ReceteItem[] =>
  receteOf(product).filter(({ replaceable }) => replaceable !== false);

/** A line that is edited keeps what it was ordered with; its questions all have an answer. */
export function openComplexItem(product: LineRecord, isEdit: boolean): ComplexItem {
  const alternates = cloneList<ProductAlternate>(product['alternates']);
  const sorgus = hydratePersistedSorguSelections(product);
  return {
    ...normalizeItemReceteFromNote(product),
    name: textOf(product['name']),
    price: amountOf(product['price']),
    _price: numberOf(product['_price']) ?? amountOf(product['price']),
    alternates,
    alternate: resolveSelectedAlternate(alternates, product['alternate']) as ProductAlternate | undefined,
    ilaveler: cloneIlaveler(product['ilaveler']),
    sorgus: isEdit ? sorgus.map(withFirstAnswer) : sorgus,
    kept: isEdit ? keptPriceOf({ ...product, sorgus }) : undefined,
  };
}

/** The menu may have other prices since the line was sent. Gifts and treats have rules of their own. */
function keptPriceOf(line: LineRecord & { new?: unknown }): KeptPrice | undefined {
  const isTyped = isSet(line['changed_price']);
  const isSold = line.new === false && !isGift(line) && !isItemIkram(line);
  if (!isTyped && !isSold) return undefined;
  const options = getItemExtras(line).reduce((sum, option) => sum + option.price, 0);
  return { base: amountOf(line['price']) - options, portion: portionOf(line), isTyped };
}

/** What the person wrote about a line. Sent lines may have it in their note only, behind the options and a bar. */
export const customerNoteOf = (line: LineRecord): string =>
  textOf(line['customer_note']) || wishIn(textOf(line['note']));

/** The product as it is ordered: its price, and the note by which the kitchen and later edits know its options. */
export function reGenerateItem({ kept, ...item }: ComplexItem, customer_note: string): ComplexItem {
  const ilaveler = applyFreeExtras(item.ilaveler);
  const extras = ilaveler.filter(({ checked }) => checked);
  const recete = receteOf(item);
  const substitutes = recete.filter(substituteOf);
  const sorgu_note = buildSorguNote(item.sorgus);

  const options = [...extras, ...item.sorgus.flatMap(answersOf), ...substitutes.map(substituteOf)];
  const priceFrom = (base: number) =>
    withoutBinaryTail(
      options.reduce<number>((sum, option) => sum + (numberOf(recordOf(option)?.['price']) ?? 0), base),
    );
  const onMenu = priceFrom(item.alternate ? getAlternatePrice(item, item.alternate) : item._price);
  const listed = isGift(item) ? withoutBinaryTail(GIFT_PRICE + Math.max(0, onMenu - item._price)) : onMenu;
  const isKept = !!kept && (item.alternate ? isSameChoice(item.alternate, kept.portion) : !kept.portion);
  const isTyped = isKept && kept.isTyped;

  const ordered = {
    ...item,
    ilaveler,
    price: isKept ? Math.max(0, priceFrom(kept.base)) : listed,
    old_price: isTyped ? listed : undefined,
    changed_price: isTyped,
    sorgu_note,
    customer_note: '',
  };
  return withWish({ ...ordered, note: choiceNote(ordered) }, customer_note);
}

/** The same with what the guest says by now. */
export function withWish(item: ComplexItem, customer_note: string): ComplexItem {
  const [note, said] = [String(item['note']), ` | ${item['customer_note']}`];
  const summary = note.endsWith(said) ? note.slice(0, -said.length) : note;
  return { ...item, customer_note, note: customer_note ? `${summary} | ${customer_note}` : summary };
}

export const getAlternatePrice = (
  item: Pick<ComplexItem, '_price'>,
  { type, price }: ProductAlternate,
): number => (type === 'Percentage' ? roundMoney((item._price * amountOf(price)) / 100) : amountOf(price));

/** Choosing the same portion again gives the product without one. */
export const toggleAlternate = (item: ComplexItem, portion: ProductAlternate): ComplexItem => ({
  ...item,
  alternate: item.alternate === portion ? undefined : portion,
});

export function toggleIlave(item: ComplexItem, at: number): ComplexItem {
  const extra = item.ilaveler[at];
  const group = item.ilaveler.filter((each) => ilaveGroupOf(each) === ilaveGroupOf(extra));
  if (!extra.checked && isIlaveGroupMaxReached(group)) return item;
  const toggled = markIlaveSelectionOrder({ ...extra, checked: !extra.checked }, item.ilaveler);
  return { ...item, ilaveler: item.ilaveler.with(at, toggled) };
}

export function answerSorgu(item: ComplexItem, at: number, answer: SorguType): ComplexItem {
  const question = item.sorgus[at];
  if (isSingleChoice(question))
    return { ...item, sorgus: item.sorgus.with(at, { ...question, value: answer }) };
  if (!answer.checked && isSorguFull(question)) return item;
  const types = question.types?.map((type) => (type === answer ? { ...type, checked: !type.checked } : type));
  return { ...item, sorgus: item.sorgus.with(at, { ...question, types }) };
}

export const isSorguFull = (question: ProductSorgu): boolean =>
  isLimited(limitsOf(question)) && answersOf(question).length >= limitsOf(question).max;

export function toggleReceteRemoval(item: ComplexItem, row: ReceteItem): ComplexItem {
  const selected = row.selected === 'cikar' ? 'kalsin' : 'cikar';
  const recete = receteOf(item).map((each) => (each === row ? { ...row, selected } : each));
  return { ...item, recete: { ...recordOf(item['recete']), recete } };
}

export const limitsOf = ({ min, max }: ProductSorgu) => ({ min: amountOf(min), max: amountOf(max) });

/** Answers stand in many places: in the line's notes, or beside the questions under the names that older tills gave. */
function hydratePersistedSorguSelections(product: LineRecord): ProductSorgu[] {
  const note = textOf(product['sorgu_note']) || textOf(product['note']);
  return cloneList<ProductSorgu>(product['sorgus']).map((question) => {
    const { types = [], value, selected, selected_value, selectedType, selected_values, ...rest } = question;
    const named = answersInNote(question, note) ?? [];
    if (isSingleChoice(question)) {
      const answer =
        [named[0], value, selected, selected_value, selectedType]
          .map((each) => findMatchingType(types, each))
          .find(Boolean) ?? types.find(({ checked }) => checked);
      return { ...rest, types, value: answer ?? value };
    }
    const answers = [named, value, selected_values, selected].flat();
    const isAnswer = (type: SorguType) => answers.some((each) => findMatchingType([type], each));
    return { ...rest, types: types.map((type) => ({ ...type, checked: !!type.checked || isAnswer(type) })) };
  });
}

const withFirstAnswer = (question: ProductSorgu): ProductSorgu =>
  isSingleChoice(question) ? { ...question, value: question.value || question.types?.[0] } : question;

/** 0.1 and 0.2 are a little more than 0.3. */
const withoutBinaryTail = (amount: number): number => Number(amount.toPrecision(12));
