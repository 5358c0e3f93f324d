// Lo que una persona contesta a un pendiente: lo anota el plugin y lo aplica la rutina del día.
import { DEL_ENCARGADO, DEL_SOCIO, puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import type { QuienFirma } from '../../../cimientos/nube/comun/derechos.ts';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { esAuxiliar, yoDe } from '../../../cimientos/nube/comun/yo.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { LUGARES } from '../../../cimientos/preguntas/comun/porque.ts';
import { LIMITE_MS, preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { decideComoSocio } from '../comun/le_toca.ts';
import type { Contestada } from '../comun/panel.ts';
import type { pendientes, RespuestaAPendiente } from '../comun/puente.ts';

const LARGO_DEL_NOMBRE = 120;
const RAZON_MINIMA = 12;
const LO_RECOMENDADO = 'Lo recomendado: no usarlo y pedirle al cliente una copia sin eso.';
const YA_NO = 'Ese pendiente ya no está abierto.';
const NO_SE_PUDO = 'No se pudo guardar; intenta otra vez.';

/** Lo que trae si salió de una plática; lo revisa el plugin. */
const deLaPlatica = (pedido: Omit<RespuestaAPendiente, 'trabajo'>) => ({
  platica: pedido.platica,
  aviso: pedido.aviso,
  tipo: pedido.tipo,
  fuente: pedido.fuente,
  fundamento: pedido.fundamento,
  razon: pedido.razon,
});

type Piezas = Pick<Base, 'conocida' | 'programa'> & {
  enEsta: EnEsta;
  /** Su cuenta, como la dijo la nube la última vez; null sin despacho. */
  cuenta: () => Promise<CuentaLeida | null>;
  /** El socio que firma la auditoría de ese año, si ya se dijo. */
  quienFirma: (trabajo: string, ejercicio: string) => Promise<QuienFirma | null>;
};

export function crearPendientes({
  conocida,
  cuenta,
  enEsta,
  programa,
  quienFirma,
}: Piezas): Respuestas<typeof pendientes> {
  /** A quién le toca decidirlo, si no es a quien contesta; o por qué nadie lo contesta ahora. */
  async function aQuienLeToca(
    trabajo: unknown,
    id: string,
  ): Promise<{ deOtro: string | null } | { error: string }> {
    if (!conocida(trabajo)) return { deOtro: null };
    const suya = await cuenta();
    if (!suya) return { deOtro: null };
    const { codigo, salida } = await programa('pendientes.py', ['ver', `--id=${id}`, '--json'], {
      cwd: trabajo,
      limite: LIMITE_MS,
    });
    // Una carpeta que no contesta no quiere decir que ya se resolvió.
    const dichos = codigo === 0 ? ultimoJson(salida) : null;
    if (!Array.isArray(dichos)) return { error: porQueNo(salida, NO_SE_PUDO) };
    const [pendiente] = dichos;
    if (!esRegistro(pendiente)) return { error: YA_NO };
    const yo = suya.yo ?? yoDe(suya);
    if (pendiente.resuelve === 'socio') {
      const firma = await quienFirma(trabajo, String(pendiente.ejercicio));
      if (!decideComoSocio(yo, puedeDecidir(yo, firma).caso)) return { deOtro: DEL_SOCIO };
    }
    // Una plantilla corregida es de esta compu: la decide quien la usa.
    const deUnaPlantilla = Array.isArray(pendiente.plantillas) && pendiente.plantillas.length > 0;
    if (deUnaPlantilla || !esAuxiliar(suya)) return { deOtro: null };
    const dicho = await preguntar(programa, ['equipo.py', 'estado', '--json'], trabajo).catch(
      () => null,
    );
    // Sin saber si la llevan varios, no lo decide.
    return { deOtro: dicho?.activo === false ? null : DEL_ENCARGADO };
  }

  return {
    async resolverApartado(pedido) {
      const [id, pendiente] = [enUnRenglon(pedido?.id, 12), enUnRenglon(pedido?.pendiente, 12)];
      const usa = pedido?.usa === true;
      const razon = usa ? enUnRenglon(pedido.razon, LUGARES.usarApartado.largo) : LO_RECOMENDADO;
      const quien = enUnRenglon(pedido?.quien, LARGO_DEL_NOMBRE);
      if (!/^D\d+$/.test(id) || !/^P\d+$/.test(pendiente))
        return { error: 'No encontré ese documento apartado.' };
      if (!quien) return { error: 'Escribe quién lo decide.' };
      if (razon.length < RAZON_MINIMA)
        return { error: 'Escribe qué viste al abrirlo, en una línea.' };
      const toca = await aQuienLeToca(pedido?.trabajo, pendiente);
      if ('error' in toca) return toca;
      if (toca.deOtro) return { error: toca.deOtro };
      const args = ['resolver', `--id=${id}`, `--razon=${razon}`, `--quien=${quien}`];
      const como = usa ? ['--se-usa', '--cerrar'] : ['--no-se-usa'];
      const { dicho, error } = await enEsta(pedido, 'escondido.py', [...args, ...como], {
        noSePudo: 'No se pudo anotar; intenta otra vez.',
      });
      return error === undefined
        ? { ok: true, respuesta: (dicho.respuesta ?? null) as Contestada | null }
        : { error };
    },

    async responderPendiente(pedido) {
      const id = enUnRenglon(pedido?.id, LARGO_DEL_NOMBRE);
      const { eleccion } = pedido ?? {};
      const asi = eleccion === 'asi';
      const toca = await aQuienLeToca(pedido?.trabajo, id);
      if ('error' in toca) return toca;
      const { deOtro } = toca;
      if (deOtro && asi) return { error: deOtro };
      const { dicho, error } = await enEsta(
        pedido,
        'pendientes.py',
        ['contestar', `--id=${id}`, '--desde=-'],
        {
          entrada: JSON.stringify({
            eleccion,
            texto: String(pedido?.texto ?? ''),
            quien: enUnRenglon(pedido?.quien, LARGO_DEL_NOMBRE),
            vista: pedido?.vista,
            recomendacion: pedido?.recomendacion,
            leido: pedido?.leido,
            ...(!asi && deLaPlatica(pedido)),
            // Lo de quien no lo decide se toma como información.
            ...(deOtro && { decide: false }),
          }),
          noSePudo: NO_SE_PUDO,
        },
      );
      return error === undefined
        ? { ok: true, respuesta: dicho.respuesta as Contestada }
        : { error };
    },
  };
}
