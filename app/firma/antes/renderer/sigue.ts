// Con todos los papeles aprobados, lo que sigue hasta cerrar el legajo, en «Lo que espera de ti»: un paso a la vez, con
// el botón que lo hace o que lleva a donde se hace.
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { sinEncargo } from '../../../cimientos/panel/renderer/encargo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { revisaLaCalidad } from '../../calidad/renderer/espera.ts';
import { algoLoDetiene } from '../comun/ver.ts';

const YA = 'Los papeles ya están aprobados';

const paso = (cual: string, suyo: Pick<Espera, 'titulo' | 'detalle' | 'boton'>): Espera => ({
  clave: 'sigue',
  cual,
  tono: 'azul',
  n: 1,
  ...suyo,
});

function alCierre(): Espera {
  const { filas, legajo } = visor!.fechas!;
  const [primero, ...demas] = legajo.porCompletar;
  const hasta = filas.find(({ clave }) => clave === 'legajo')?.texto ?? '';
  const cerrar = paso('cerrar', {
    titulo: 'Cerrar el legajo',
    detalle: `El informe ya se fechó. ${hasta}`.trim(),
    boton: 'Ir a cerrarlo',
  });
  if (!primero) return cerrar;
  const cuales =
    demas.length > 0
      ? `${citado(primero)} y ${demas.length} más llevan`
      : `${citado(primero)} lleva`;
  return {
    ...cerrar,
    detalle: `El informe ya se fechó. Antes de cerrar, ${cuales} datos por completar, entre corchetes, en su Word.`,
    opciones: [
      ['completar', 'Abrirlo'],
      ['cerrar', cerrar.boton],
    ],
  };
}

/** Uno cuando mucho: lo que ya espera a quien firma va antes, y lo dice su renglón. */
export function loQueSigue(): Espera[] {
  const { antes, avance, fechas, preguntas } = visor ?? {};
  const papeles = avance?.papeles ?? [];
  const noLeToca = soloVer || sinAcceso || auxiliarEnEquipo() || revisaLaCalidad();
  if (!fechas || noLeToca || sinEncargo() || yaCerrada() || papeles.length === 0) return [];
  if (papeles.some(({ estado }) => estado !== 'revisado')) return [];
  if (fechas.legajo.puedeCerrar) return [alCierre()];
  if (fechas.legajo.fechado) return [];
  if (algoLoDetiene(antes)) {
    const n = antes!.impide.length + antes!.esperaSocio.length;
    const [falta, boton] = n === 1 ? ['una cosa', 'Verla'] : [`${n} cosas`, 'Verlas'];
    const detalle = `${YA}. Para fechar el informe falta resolver ${falta}.`;
    return [{ ...paso('resolver', { titulo: 'Antes de firmar', detalle, boton }), n }];
  }
  if (fechas.legajo.puedeFechar)
    return [
      paso('fechar', {
        titulo: 'Fechar el informe',
        detalle: `${YA}, y nada detiene el informe: cuando se feche, anota qué día fue.`,
        boton: 'Ir a anotarlo',
      }),
    ];
  const informe = fechas.filas.find(({ clave }) => clave === 'informe');
  // Con su día, sólo falta que acabe el ejercicio; lo que ya se le dijo al asistente espera en su tarjeta.
  const yaSeDijo = preguntas?.some(({ anota, estado }) => anota && estado === 'abierta');
  if (!informe || informe.fecha || yaSeDijo) return [];
  return [
    paso('prometer', {
      titulo: 'La fecha del informe',
      detalle: `${YA}, y nada detiene el informe: falta decir para cuándo se prometió.`,
      boton: 'Decirlo',
    }),
  ];
}

const HACER: Readonly<Record<string, (boton: HTMLButtonElement) => unknown>> = {
  resolver() {
    irASeccion('#lista-firmar');
    llevarA($('#firmar-mas > .detiene'));
  },
  prometer: () =>
    platicarSobre({
      donde: 'Calendario',
      titulo: 'Para cuándo se prometió el informe',
      contexto:
        'la persona va a decir para cuándo se prometió el informe: anótalo en el calendario (`calendario.py anotar`)',
    }),
  fechar() {
    irASeccion('#lista-calendario');
    llevarA($('#fechar-informe'));
  },
  completar: suyo =>
    abrirDesde(suyo, varemo.abrirDelCierre(visor!.fechas!.legajo.porCompletar[0]!, laQueSeVe())),
  cerrar() {
    irASeccion('#lista-calendario');
    llevarA($('#cerrar-legajo'));
  },
};

export const hacerLoQueSigue = ({ cual }: Espera, boton: HTMLButtonElement): unknown =>
  HACER[boton.value || cual!]?.(boton);
