// Lo que se le dice a quien le escribe a Varemo: qué va a salir, en qué quedó y qué tiene que quitar.
import type { Envio, Hallazgo } from '../../../cimientos/nube/comun/envio.ts';
import type {
  Contexto,
  Fila,
  NoSalio,
  ResultadoDeComentario,
  Salio,
  TipoDeComentario,
} from './registros.ts';

export const SIN_INTERNET =
  'Sin internet: tu comentario ya está revisado y se manda solo en cuanto vuelva. Su folio sale en “Lo que ya mandaste”.';
const SIN_NUBE =
  'La nube de Varemo no contesta: tu comentario ya está revisado y se manda solo en cuanto conteste. Su folio sale en “Lo que ya mandaste”.';
const NO_SE_PUDO = 'No se pudo mandar. Intenta otra vez.';
const MANDA_DIAGNOSTICO =
  'Manda el diagnóstico: lleva sólo lo de tu compu (versiones, sistema y el error), sin tu texto ni la captura, y te da un folio.';

export function recibido(tipo: TipoDeComentario, folio: string | null): Salio {
  const gracias =
    tipo === 'error'
      ? 'Gracias: con esto lo podemos arreglar. Cuando quede, lo verás en Lo nuevo con tu folio.'
      : 'Gracias: la vamos a revisar. Si se hace, la verás en Lo nuevo con tu folio.';
  return { ok: true, folio, texto: `${folio ? `Recibido, ${folio}.` : 'Recibido.'} ${gracias}` };
}

export function porQuitar(quitar: readonly Hallazgo[], deLaNube: boolean): NoSalio {
  const enLaCaptura = quitar.some(({ donde }) => donde === 'captura');
  return {
    ok: false,
    titulo: deLaNube
      ? 'La nube de Varemo encontró esto: quítalo y vuelve a mandarlo.'
      : 'No se mandó: quita esto y vuelve a mandarlo.',
    quitar: quitar.map(({ que, donde, porque = 'podría ser de un cliente' }) => ({
      que,
      donde: donde === 'captura' ? 'en la captura' : 'en tu texto',
      porque,
    })),
    nota: enLaCaptura ? 'Si está en la captura, quítala: el comentario sale sin ella.' : null,
  };
}

/** No corrió el programa que revisa, y sin él no sale nada de lo que escribió la persona. */
export function sinRevisor(sinPython: boolean): NoSalio {
  const porque = sinPython
    ? 'Tu compu no puede revisar lo que escribiste: falta Python 3.14, que Varemo trae adentro.'
    : 'Tu compu no pudo revisar lo que escribiste: el programa que lo revisa no corrió.';
  return { ok: false, diagnostico: true, texto: `${porque} ${MANDA_DIAGNOSTICO}` };
}

export const faltaPython = (dicho: string): boolean =>
  /(?:necesita|falta) Python 3\.14/i.test(dicho);

/** En qué quedó uno que se mandó. `sinNube`: hay internet, y ella no contesta. */
export function resultado(
  envio: Envio,
  tipo: TipoDeComentario,
  sinNube = false,
): ResultadoDeComentario {
  if (envio.estado === 'recibido') return recibido(tipo, envio.folio);
  if (envio.estado === 'esperando')
    return { ok: true, pendiente: true, folio: null, texto: sinNube ? SIN_NUBE : SIN_INTERNET };
  if (envio.estado === 'sin_saber') return sinRevisor(faltaPython(envio.error));
  if (envio.quitar?.length) return porQuitar(envio.quitar, envio.deLaNube === true);
  return { ok: false, texto: envio.error || NO_SE_PUDO };
}

/** Lo que agrega la aplicación, como la persona lo ve antes de que salga. */
export function filas({ pantalla, haciendo, version, sistema, ultimo }: Contexto): Fila[] {
  const todas: [string, string | undefined][] = [
    ['En qué pantalla', pantalla],
    ['Qué hacía la app', haciendo],
    ['Versión', version],
    ['Sistema', sistema],
    ['Lo último que pasó', ultimo?.join('\n')],
  ];
  return todas.filter((fila): fila is Fila => Boolean(fila[1]));
}

export function seQuito(quitados: number): string | null {
  if (quitados === 0) return null;
  return quitados === 1
    ? 'De lo que agrega la app se quitó un renglón que podía llevar datos de tus clientes.'
    : `De lo que agrega la app se quitaron ${quitados} renglones que podían llevar datos de tus clientes.`;
}
