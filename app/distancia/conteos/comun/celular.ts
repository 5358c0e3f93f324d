// «Desde tu celular»: si lo que se cuenta en un celular puede llegar a esta auditoría, y qué hacer si no.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import type {
  PhoneArrival,
  PhoneCountBlock,
  PhoneCountContext,
  PhoneCountReceipt,
} from './del_celular.ts';

export const COMO_VIAJA =
  'En el celular se ven qué es, dónde está y su unidad, nunca la existencia en libros, los costos ni el saldo de la caja: ' +
  'se cuenta a ciegas. Lo contado, la nota y la foto viajan cifrados de punta a punta (ni la nube los puede leer) y la nube ' +
  'los borra en cuanto llegan a esta compu.';

const A_MANO = 'Guarda la hoja para contar, cuenta en papel y escribe aquí lo contado.';

const bloque = (
  chip: string,
  texto: string,
  queHacer: string | null,
  mas: Partial<PhoneCountBlock> = {},
): PhoneCountBlock => ({
  puede: false,
  tono: 'warn',
  emparejar: false,
  como: COMO_VIAJA,
  chip,
  texto,
  queHacer,
  ...mas,
});

const CON_LA_HOJA = bloque(
  'Con la hoja',
  'Desde el celular cuentan el titular, los socios y los encargados: con tu papel, Varemo no se usa en el celular.',
  'Cuenta con la hoja impresa y escribe aquí lo contado, o que cuente el encargado desde su celular.',
);

/** Quienes ven las copias del socio. */
export const cuentaDesdeElCelular = ({
  rol,
  titular,
}: Pick<PhoneCountContext, 'rol' | 'titular'>): boolean =>
  titular || rol === 'socio' || rol === 'encargado';

/** El orden importa: a quien no cuenta desde el celular nunca se le pide que prenda la copia. */
export function desdeElCelular(de: PhoneCountContext): PhoneCountBlock {
  const cuenta = cuentaDesdeElCelular(de);
  if (de.sinNube)
    return bloque(
      'No viaja',
      'Esta compu no está conectada a la nube del despacho: lo contado no puede viajar desde un celular.',
      A_MANO,
    );
  if (de.copiaAuditoria === 'prueba')
    return bloque(
      'No viaja',
      'Es la empresa de prueba: se queda en esta compu y no va al celular.',
      'Para probar, escribe aquí lo contado.',
    );
  if (de.sabido && !cuenta) return CON_LA_HOJA;
  if (de.copiaAuditoria === 'contrato')
    return bloque(
      'No viaja',
      'Esta auditoría no sale de esta compu: su copia está apagada, como cuando el contrato con el cliente no la deja salir.',
      A_MANO,
    );
  if (de.copiaDespacho === false)
    return bloque(
      'No viaja',
      'La copia cifrada está apagada en tu despacho, y sin ella lo contado no viaja entre el celular y esta compu.',
      `${de.titular ? 'Préndela' : 'La prende quien administra la cuenta del despacho,'} en “Tu cuenta”. Mientras, ${A_MANO.toLowerCase()}`,
    );
  if (!cuenta) return CON_LA_HOJA;
  if (de.copiaDespacho === null)
    return bloque(
      'Revisando',
      'Todavía no sé si la copia cifrada está prendida en tu despacho: lo reviso en cuanto la nube conteste.',
      `Mientras, ${A_MANO.toLowerCase()}`,
      { tono: '' },
    );
  if (!de.celularMio)
    return bloque(
      'Falta tu celular',
      'Puedes contar desde tu celular: la lista va, cifrada, en la copia de esta auditoría.',
      'Primero empareja tu celular, una sola vez.',
      { puede: true, tono: 'azul', emparejar: true },
    );
  return bloque(
    'Listo',
    'En tu celular, entra a esta auditoría y pica “Contar”. Sin señal en el almacén, se guarda en el celular y se manda solo al volver.',
    null,
    { puede: true, tono: 'ok' },
  );
}

const CUANTOS_NO = 20;

/** Lo último que le llegó a `trabajo`, con quiénes lo contaron; null si no llegó ni se quedó nada. */
export function llegada(
  recibido: PhoneCountReceipt,
  ahora = new Date(),
  trabajo?: string,
): PhoneArrival | null {
  // Cada auditoría dice sólo lo suyo: lo de otro cliente no se lee en ésta.
  const suyo = recibido.por_trabajo
    ? (trabajo !== undefined && recibido.por_trabajo[trabajo]) || {}
    : recibido;
  const n = Number(suyo.recibidos) || 0;
  const no = Array.isArray(suyo.no) ? suyo.no.slice(0, CUANTOS_NO) : [];
  if (n === 0 && no.length === 0) return null;
  const porAno = esRegistro(suyo.por_ano) ? { porAno: suyo.por_ano } : {};
  return { n, ...porAno, no, t: ahora.toISOString(), quien: enumerar(suyo.quienes ?? []) || null };
}

/** Lo que quedó aparte, para quien no estaba cuando llegó: quién lo contó, por qué no se anotó y qué era. */
export function quedoAparte(no: PhoneArrival['no']): string[] {
  const porRazon = new Map<string, string[]>();
  for (const { aparte, por_que = '', que, quien = 'Alguien del despacho' } of no) {
    if (!aparte) continue;
    const frase = `Lo que ${quien} contó en su celular no se anotó (${sinPunto(por_que)}).`;
    porRazon.set(frase, [...(porRazon.get(frase) ?? []), ...(que ? [que] : [])]);
  }
  return [...porRazon].map(([frase, cosas]) =>
    cosas.length > 0 ? `${frase} Era: ${cosas.join('; ')}.` : frase,
  );
}

/** Lo de ese año; lo que no se pudo anotar se lee en todos. */
export function llegadaEn(
  todo: PhoneArrival | null,
  ejercicio: string | null,
): PhoneArrival | null {
  if (!todo?.porAno || !ejercicio) return todo;
  const n = todo.porAno[ejercicio] ?? 0;
  return n > 0 || todo.no.length > 0 ? { ...todo, n } : null;
}
