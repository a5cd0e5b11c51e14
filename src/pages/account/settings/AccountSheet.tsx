import { useState, type FormEvent, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { apiErrorCode, apiErrorMessage } from '../../../core/errors/apiError';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { keepComposing } from '../../../core/util/keys';
import type { FieldProps } from '../fields/entries';

interface AccountSheetProps {
  open: boolean;
  title: string;
  onClose: () => void;
  /** Created anew for every opening, so that nothing typed stays behind. */
  children: (form: SheetControl) => ReactNode;
}

/** What a form tells the sheet that it stands in. */
export interface SheetControl {
  saving: boolean;
  setSaving: (saving: boolean) => void;
  close: () => void;
}

/** A sheet with a form that changes how one signs in. It stays open while that is being saved. */
export function AccountSheet({ open, title, onClose, children }: AccountSheetProps) {
  const [saving, setSaving] = useState(false);
  return (
    <BottomSheet open={open} onClose={() => !saving && onClose()} title={title}>
      {children({ saving, setSaving, close: onClose })}
    </BottomSheet>
  );
}

/** What went wrong last. */
interface FormFailure<Field extends string> {
  message: string;
  /** None when it is about no field in particular. */
  field?: Field;
}

interface FormFailures<Field extends string> {
  last: FormFailure<Field> | undefined;
  /** Takes the place of the one before; without any, all is well again. */
  report: (failure?: FormFailure<Field>) => void;
  /** For an input: what is wrong with it, until something else is typed there. */
  of: (field: Field, onChange: (text: string) => void) => Pick<FieldProps, 'error' | 'onChange'>;
}

export function useFormFailures<Field extends string>(): FormFailures<Field> {
  const [last, report] = useState<FormFailure<Field>>();
  return {
    last,
    report,
    of(field, onChange) {
      if (last?.field !== field) return { onChange };
      return {
        error: last.message,
        onChange(text) {
          report(undefined);
          onChange(text);
        },
      };
    },
  };
}

interface AccountFormProps<Field extends string> {
  sheet: SheetControl;
  submitLabel: string;
  /** All that is needed has been typed. */
  ready: boolean;
  failures: FormFailures<Field>;
  /** Which field a failure is about, by the service's error code. */
  fieldOfCode: Record<string, Field>;
  onSubmit: () => Promise<void>;
  children: ReactNode;
}

/** The fields show what the service has against them; everything else stands above all of them. */
export function AccountForm<Field extends string>({
  sheet: { saving, setSaving, close },
  submitLabel,
  ready,
  failures: { last: failure, report },
  fieldOfCode,
  onSubmit,
  children,
}: AccountFormProps<Field>) {
  const { t } = useTranslation();

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    if (!ready || saving) return;
    const form = event.currentTarget;
    report();
    setSaving(true);
    try {
      await onSubmit();
      close();
    } catch (failure) {
      const field = fieldOfCode[apiErrorCode(failure)];
      flushSync(() => report({ field, message: apiErrorMessage(failure) }));
      // There the user goes on.
      form.querySelector<HTMLElement>('[aria-invalid=true]')?.focus();
    } finally {
      setSaving(false);
    }
  }

  return (
    <form className="pv-stack" onSubmit={(event) => void submit(event)} onKeyDown={keepComposing}>
      {failure && !failure.field && <ErrorBanner message={failure.message} />}
      {children}
      <div className="pv-modal__actions">
        <Button type="button" variant="secondary" disabled={saving} onClick={close}>
          {t('common.cancel')}
        </Button>
        <Button loading={saving} disabled={!ready}>
          {submitLabel}
        </Button>
      </div>
    </form>
  );
}
