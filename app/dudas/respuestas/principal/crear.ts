// Lo que contestaron el cliente y el equipo: se guarda al pegarlo y se aplica cuando la persona lo confirma.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { deQuien, type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { desde } from '../../../cimientos/panel/principal/fuentes.ts';
import { type DelPanel, loQueContesta } from '../../../cimientos/panel/principal/lecturas.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { crearMedida, loQueGasta } from '../../../fila/rutina/principal/medida.ts';
import { comoQueda } from '../../cliente/comun/ver.ts';
import type { respuestas } from '../comun/puente.ts';
import type { AnswersView, ConfirmOutcome } from '../comun/registros.ts';

/** Lo que se llevó leer cada una. */
const MEDIDAS = 'respuestas_gasto.jsonl';
const LARGO = 200_000;
const MUY_CORTA = 8;
const LARGO_DEL_NUMERO = 12;
const LARGO_DE_LA_HUELLA = 32;

export const clavesDeLasRespuestas = (panel: DelPanel) => ({
  respuestasGasto: loQueGasta(MEDIDAS),
  respuestas: desde([loQueContesta(panel, ['respuestas.py', 'lista', '--json'])], dicho =>
    esRegistro(dicho?.cliente) && esRegistro(dicho.equipo)
      ? (dicho as unknown as AnswersView)
      : null,
  ),
});

type ParaMedir = Omit<Parameters<typeof crearMedida>[0], 'archivo'>;

export const medirRespuestas = (piezas: ParaMedir) =>
  crearMedida({ ...piezas, archivo: MEDIDAS, loMenos: 60_000 });

interface AlLeer extends Pick<Base, 'conocida'> {
  enEsta: EnEsta;
  medida: ReturnType<typeof medirRespuestas>;
}

export const crearRespuestas = ({
  conocida,
  enEsta,
  medida,
}: AlLeer): Respuestas<typeof respuestas> => {
  const cual = (id: unknown) => ['--id', enUnRenglon(id, LARGO_DEL_NUMERO)];
  return {
    async respuestasPegar(pedido) {
      const texto = String(pedido?.texto ?? '').slice(0, LARGO);
      if (texto.trim().length < MUY_CORTA)
        return { error: 'Pega lo que contestaron: un correo o un mensaje, como texto.' };
      const args = ['pegar', '--de', String(pedido.de), ...deQuien(pedido), '--desde', '-'];
      const { dicho, error } = await enEsta(pedido, 'respuestas.py', args, {
        entrada: texto,
        noSePudo: 'No se pudo guardar; intenta otra vez.',
      });
      return error === undefined ? { ok: true, id: String(dicho.id) } : { error };
    },
    respuestasLeyendo(pedido) {
      if (conocida(pedido?.trabajo)) medida.empezar(pedido.trabajo);
    },
    async respuestasConfirmar(pedido) {
      const vio = enUnRenglon(pedido?.vio, LARGO_DE_LA_HUELLA);
      const args = ['confirmar', ...cual(pedido?.id), ...deQuien(pedido)];
      if (vio) args.push('--vio', vio);
      const { dicho, error } = await enEsta(pedido, 'respuestas.py', args, {
        noSePudo: 'No se pudo confirmar; intenta otra vez.',
      });
      return error === undefined
        ? { ...(dicho as unknown as ConfirmOutcome), ok: true, correo: comoQueda(dicho) }
        : { error };
    },
    async respuestasDescartar(pedido) {
      const args = ['descartar', ...cual(pedido?.id), ...deQuien(pedido)];
      const { error } = await enEsta(pedido, 'respuestas.py', args, {
        noSePudo: 'No se pudo descartar; intenta otra vez.',
      });
      return error === undefined ? { ok: true } : { error };
    },
  };
};
