// Los papeles que se le pidieron a la compu que los tiene. Pueden llegar días después, cuando se prenda: se recuerdan,
// y se pregunta por ellos hasta que llegan.

import { join } from 'node:path';
import type { Puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { noContestoLaNube } from '../../../../cimientos/nube/comun/conexion.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../../cimientos/nucleo/principal/cuaderno.ts';
import { entreVeces, MINUTO, SEGUNDO } from '../../../../cimientos/nucleo/principal/reloj.ts';
import {
  leerNegativa,
  porQueNo,
  ultimoJson,
} from '../../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import type { Cual } from '../../comun/de_esa.ts';
import { conEjercicio, nombreDe, quienLleva } from '../../comun/nombres.ts';
import { pedidosVivos, pedidoVencido, textoPedido } from '../../comun/pedidos.ts';
import type { copiasDelDespacho as tabla } from '../../comun/puente.ts';
import type { CopyEntry, PaperRequest, PaperRequestView } from '../../comun/registros.ts';

const LIMITE = 10 * MINUTO;
export const CADA = entreVeces(20 * SEGUNDO);

const NO_LO_ENCONTRE = 'No encontré ese papel en la copia.';
const SIN_NUBE = 'La nube no contesta: revisa tu internet y vuelve a intentarlo.';

export interface Piezas extends Pick<Base, 'datos' | 'notificar' | 'programa'> {
  carpetaAlcanzable: <T>(ruta: T) => T;
  puerta: Pick<Puerta, 'datos'>;
  carpeta: () => string;
  hayNube: () => Promise<boolean>;
  /** Las copias que se bajaron de esa auditoría. */
  copiasDe: (cual: Cual) => readonly CopyEntry[];
  alCambiar: (pedidos: PaperRequestView[]) => unknown;
  luego?: (ms: number, tarea: () => unknown) => unknown;
  ahora?: () => number;
}

const esPedido = (uno: unknown): uno is PaperRequest =>
  esRegistro(uno) &&
  [uno.id, uno.empresa, uno.compu, uno.papel, uno.archivo].every(una => typeof una === 'string') &&
  ['pedido', 'listo', 'no_esta'].includes(String(uno.estado));

/** «Arqueo de caja», de «Arqueo de caja (AGENTE).xlsx». */
export const nombreDelPapel = (archivo: string): string =>
  archivo
    .replace(/\.[a-z0-9]{1,5}$/i, '')
    .replace(/\s*\((?:AGENTE|copia para (?:revisar|ver))\)/gi, '')
    .trim() || 'El papel';

const porQueNoSePidio = (salida: string): string =>
  noContestoLaNube(leerNegativa(salida).por)
    ? SIN_NUBE
    : porQueNo(salida, 'No se pudo pedir el papel.');

/** En qué quedó, por lo que contestó el programa. El mismo objeto si sigue igual. */
function segun(
  pedido: PaperRequest,
  dicho: unknown,
  { carpetaAlcanzable }: Pick<Piezas, 'carpetaAlcanzable'>,
  ahora: number,
): PaperRequest {
  const { estado, ruta, huella, razon, en_linea } = esRegistro(dicho) ? dicho : {};
  if (estado === 'listo' && typeof ruta === 'string')
    return {
      ...pedido,
      estado,
      ruta: carpetaAlcanzable(ruta),
      llego: ahora,
      huella: typeof huella === 'string' ? huella : null,
    };
  if (estado === 'no_esta')
    return { ...pedido, estado, ...(typeof razon === 'string' && { razon }) };
  const cambio = typeof en_linea === 'boolean' && en_linea !== pedido.en_linea;
  const vencio = !pedido.vencido && pedidoVencido(pedido, ahora);
  if (!cambio && !vencio) return pedido;
  return { ...pedido, ...(cambio && { en_linea }), ...(vencio && { vencido: true }) };
}

export function crearPedidos(piezas: Piezas) {
  const { hayNube, programa, puerta, ahora = Date.now } = piezas;
  const { luego = (ms, tarea) => setTimeout(tarea, ms).unref() } = piezas;
  const cuaderno = crearCuaderno(join(piezas.datos, 'pedidos_vista.json'), leido =>
    Array.isArray(leido) ? leido.filter(esPedido) : [],
  );

  /** Los que cuentan, y los que ya no. */
  async function separarlos(): Promise<{ vivos: PaperRequest[]; idos: Set<string> }> {
    const todos = await cuaderno.leer().catch(() => []);
    const estan = await Promise.all(
      todos.map(async ({ ruta }) =>
        // Que ahora no conteste no es que se haya borrado.
        ruta && (await puerta.datos(ruta).catch(() => true)) ? ruta : '',
      ),
    );
    const vivos = pedidosVivos(todos, ruta => estan.includes(ruta), ahora());
    const idos = new Set(todos.map(({ id }) => id));
    for (const { id } of vivos) idos.delete(id);
    return { vivos, idos };
  }
  const leerPedidos = async () => (await separarlos()).vivos;

  const verlos = async (): Promise<PaperRequestView[]> =>
    (await leerPedidos()).map(uno => ({
      ...uno,
      texto: textoPedido(uno, uno.quien, ahora()) ?? '',
      vencido: pedidoVencido(uno, ahora()),
    }));

  /** Cambia los de ahora, no los que se leyeron antes de esperar a un programa. Lo que ya no cuenta se va. */
  async function cambiar(
    cambio: (antes: readonly PaperRequest[]) => PaperRequest[],
  ): Promise<void> {
    const { idos } = await separarlos();
    await cuaderno
      .cambiar(antes => cambio(antes.filter(({ id }) => !idos.has(id))))
      .catch(() => {});
  }

  function avisarQueLlego({ archivo, auditoria }: PaperRequest): void {
    const de = auditoria ? `, de “${auditoria}”,` : '';
    void piezas.notificar({
      titulo: 'Llegó un papel',
      texto: `“${nombreDelPapel(archivo)}”${de} ya está: ábrelo en “Del despacho”. Es una copia para revisar.`,
    });
  }

  async function revisar(): Promise<void> {
    if (!(await hayNube())) return;
    const { vivos, idos } = await separarlos();
    // El que llegue puede tomar el nombre de una copia que ya se borró: su pedido no debe volver a contar con ella.
    if (idos.size > 0) await cambiar(antes => [...antes]);
    for (const pedido of vivos) {
      if (pedido.estado !== 'pedido') continue;
      const { salida } = await programa('vista.py', ['papel', '--json', '--pedido', pedido.id], {
        conEntorno: { VAREMO_VISTAS: piezas.carpeta() },
        limite: LIMITE,
      });
      const nuevo = segun(pedido, ultimoJson(salida), piezas, ahora());
      if (nuevo === pedido) continue;
      await cambiar(antes =>
        antes
          // Tampoco el de la que se borró mientras bajaba.
          .filter(({ ruta }) => !ruta || ruta !== nuevo.ruta)
          .map(uno => (uno.id === nuevo.id ? nuevo : uno)),
      );
      // Desde ahora se puede abrir: los que siguen pueden tardar en bajar.
      piezas.alCambiar(await verlos());
      if (nuevo.estado === 'listo') avisarQueLlego(nuevo);
    }
  }

  let revisando = false;
  async function revisarPedidos(): Promise<void> {
    if (revisando) return;
    revisando = true;
    try {
      await revisar();
    } finally {
      revisando = false;
    }
  }

  const respuestas: Pick<Respuestas<typeof tabla>, 'pedirPapel' | 'pedidosVista'> = {
    async pedirPapel(d) {
      const { empresa, ejercicio } = d?.copia ?? {};
      const copia = piezas
        .copiasDe({
          empresa: String(empresa),
          ejercicio: String(ejercicio),
          compu: String(d?.compu),
        })
        .find(({ compu }) => compu === d?.compu);
      if (!copia || !/^[0-9a-f]{32}$/.test(String(d.papel))) return { error: NO_LO_ENCONTRE };
      const { papel } = d;
      const { salida } = await programa(
        'vista.py',
        ['pedir', '--json', '--empresa', copia.empresa, '--compu', copia.compu, '--papel', papel],
        { limite: LIMITE },
      );
      const dicho = ultimoJson(salida);
      if (!esRegistro(dicho) || typeof dicho.id !== 'string')
        return { error: porQueNoSePidio(salida) };
      const nuevo: PaperRequest = {
        id: dicho.id,
        empresa: copia.empresa,
        compu: copia.compu,
        papel,
        archivo: String(d.archivo || 'el papel').slice(0, 200),
        auditoria: conEjercicio(nombreDe(copia), copia.ejercicio),
        quien: quienLleva(copia),
        estado: 'pedido',
        t: ahora(),
        en_linea: dicho.en_linea === true,
      };
      const esElMismo = (uno: PaperRequest) =>
        uno.id === nuevo.id ||
        (uno.papel === papel && uno.empresa === nuevo.empresa && uno.compu === nuevo.compu);
      await cambiar(antes => [...antes.filter(uno => !esElMismo(uno)), nuevo]);
      luego(CADA, () => void revisarPedidos().catch(() => {}));
      return { ok: true, pedidos: await verlos() };
    },
    pedidosVista: verlos,
  };

  return {
    respuestas,
    leerPedidos,
    verlos,
    revisarPedidos,
    olvidar: () => cuaderno.cambiar(() => []),
  };
}

export type Pedidos = ReturnType<typeof crearPedidos>;
