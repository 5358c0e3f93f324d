// Lo que se decide de la calidad de una auditoría lo anota el plugin, que comprueba con su cuenta a quién le toca.
import { type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { ConError, Socio } from '../../../despacho/gente/comun/registros.ts';
import type { Quedo } from '../../piezas/comun/puente.ts';
import { elegibles } from '../comun/elegibles.ts';
import { type calidadDelEncargo, LARGO } from '../comun/puente.ts';

const PROGRAMA = 'calidad.py';
const ALGUIEN = 'Alguien del equipo';

interface Piezas {
  enEsta: EnEsta;
  socios: () => Promise<ConError<{ lista: Socio[] }>>;
  /** Que el revisor la vea como suya, con lo que se acaba de decidir. */
  avisarAlRevisor: (trabajo: string) => unknown;
  /** La del despacho, con que la ve: la prende el titular. */
  copiaApagada: () => boolean;
}

const SIN_COPIA =
  'La copia para el socio está apagada: quien la revisa no la puede ver hasta que el titular la prenda, en “Tu cuenta”.';

/**
 * Each handler that writes goes through `anotar`, which turns its values into options for the
 * program. Requests are cut to size here; whether the person may do it is answered by the program,
 * and its error comes back unchanged.
 */
export function crearCalidadDelEncargo({
  enEsta,
  socios,
  avisarAlRevisor,
  copiaApagada,
}: Piezas): Respuestas<typeof calidadDelEncargo> {
  /** Cada valor va pegado a su opción: así ninguno puede ser otra. */
  async function anotar(
    pedido: { ejercicio: string },
    accion: string,
    valores: Record<string, string | null>,
  ): Promise<Quedo> {
    // `ejercicio` is added last, so it closes the argument list whatever the action.
    const todos = { ...valores, ejercicio: enUnRenglon(pedido.ejercicio, 20) };
    // Null drops the option, while an empty string still sends it: `{ punto: 'riesgos', nota: null
    // }` gives just `--punto=riesgos`, but an empty reason gives `--razon=`.
    const args = Object.entries(todos).flatMap(([opcion, valor]) =>
      valor === null ? [] : [`--${opcion}=${valor}`],
    );
    const { dicho, error } = await enEsta(pedido, PROGRAMA, [accion, ...args]);
    return error === undefined
      ? { ok: true, mensaje: String(dicho.mensaje || 'Listo.') }
      : { error };
  }
  const vioDe = ({ vio }: { vio: string | null }) => ({ vio: enUnRenglon(vio, 64) });
  const razonDe = ({ razon, vio }: { razon: string; vio: string | null }) => ({
    razon: enUnRenglon(razon, LARGO.razon),
    ...vioDe({ vio }),
  });

  return {
    async calidadSocios(excluye) {
      const dichos = await socios();
      return 'error' in dichos ? dichos : { lista: elegibles(dichos.lista, excluye) };
    },
    async calidadDecidir(pedido) {
      // A null request falls into the error below instead of throwing. Past that check `pedido` is
      // known to exist, so the later lines use it directly.
      const { lleva, revisor } = pedido ?? {};
      if (lleva !== 'si' && lleva !== 'no') return { error: 'Di si lleva revisión de calidad.' };
      // With “no” the reviewer is blanked even if one was chosen, then becomes null so that the
      // option is not sent.
      const quien = lleva === 'si' ? enUnRenglon(revisor, 120) : '';
      const valores = { lleva, revisor: quien || null, ...razonDe(pedido) };
      const quedo = await anotar(pedido, 'decidir', valores);
      if ('error' in quedo) return quedo;
      // Reached only once the decision is recorded; a refused one leaves the reviewer's view as it
      // was. The warning about the copy is added to the success message and does not undo the
      // decision.
      avisarAlRevisor(pedido.trabajo);
      const noLaVe = quien !== '' && copiaApagada();
      return noLaVe ? { ...quedo, mensaje: `${quedo.mensaje} ${SIN_COPIA}` } : quedo;
    },
    calidadTerminar: async pedido =>
      anotar(pedido, 'terminar', {
        conclusion: enUnRenglon(pedido.conclusion, LARGO.conclusion),
        ...vioDe(pedido),
      }),
    calidadPlaneacion: async pedido => anotar(pedido, 'planeacion', razonDe(pedido)),
    calidadRevisar: async pedido =>
      anotar(pedido, 'revisar', {
        punto: enUnRenglon(pedido.punto, 40),
        nota: enUnRenglon(pedido.nota, LARGO.nota) || null,
        ...vioDe(pedido),
      }),
    async calidadEquipo(pedido) {
      // `parseInt` keeps leading digits, so “2019 aprox” gives 2019. Text without a leading number
      // gives NaN, and the option is left out rather than sent as “NaN”.
      const desde = Number.parseInt(String(pedido.desde), 10);
      return anotar(pedido, 'equipo', {
        desde: Number.isNaN(desde) ? null : String(desde),
        ...razonDe(pedido),
      });
    },
    calidadFamiliaridad: async pedido => anotar(pedido, 'familiaridad', razonDe(pedido)),
    async calidadJunta(pedido) {
      const { momento, asistieron, minuta, quien } = pedido ?? {};
      if (momento !== 'riesgos' && momento !== 'pruebas')
        return { error: 'Esa junta no es de las del equipo.' };
      // The minutes are cut with `slice` and not put on one line, because their paragraphs matter.
      // A blank name falls back to `ALGUIEN`, so the meeting is always recorded with someone.
      return anotar(pedido, 'junta', {
        momento,
        asistieron: enUnRenglon(asistieron, LARGO.asistieron),
        minuta: String(minuta ?? '').slice(0, LARGO.minuta),
        quien: enUnRenglon(quien, 120) || ALGUIEN,
      });
    },
  };
}
