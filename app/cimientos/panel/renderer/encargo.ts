// Si el socio que firma no aceptó el encargo, a nadie se le pide nada y lo que prueba saldos no se hace. Lo general sigue, y él
// puede decidir otra cosa: lo que ya hay se sigue viendo.
import { visor } from './visor.ts';

export const sinEncargo = (): boolean => visor?.auditable?.frenaPruebas === true;

/** De un papel, o de lo que se pregunta de él: no se hace mientras no se acepte el encargo. */
export const noCorre = ({ rubro }: { rubro?: string | number | null }): boolean =>
  sinEncargo() && Boolean(rubro) && !visor!.auditable!.generales.includes(String(rubro));

export const POR_QUE_NO_CORRE =
  'El socio que firma no aceptó el encargo: mientras siga así, este papel no se hace.';
