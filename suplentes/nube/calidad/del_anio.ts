// Lo que pasó en el año en cada área del sistema de calidad: de ahí sale el fundamento de su evaluación.
import type { Matriz } from '../../../app/calidad/despacho/comun/registros.ts';
import { PAPELES_CALIDAD } from '../../../app/cimientos/nube/comun/derechos.ts';
import { plural } from '../../../app/cimientos/nube/comun/palabras.ts';
import { losQueTrabajan } from '../despacho/papel.ts';
import type { Pedido } from '../pedido.ts';
import { anioDe, diaEnMexico } from './comun.ts';
import { calidadDe } from './guardado.ts';
import { personasDelAnio } from './independencia.ts';
import { matrizDe } from './matriz.ts';

const ESTADO: Readonly<Record<Matriz['estado'], string>> = {
  aprobada: 'aprobada',
  por_revisar: 'aprobada, y por revisar otra vez',
  sin_aprobar: 'sin aprobar',
};

const delAnio = <Una extends { fecha: string }>(pedido: Pedido, lista: readonly Una[]): Una[] =>
  lista.filter(({ fecha }) => diaEnMexico(fecha).startsWith(anioDe(pedido)));

const deCuantos = (n: number, cuantos: number) => `${n} de ${cuantos}`;

const AREAS: Readonly<Record<string, (pedido: Pedido) => string>> = {
  'Gobierno y liderazgo': ({ despacho }) => {
    const { actuales } = despacho.responsables;
    const aceptados = PAPELES_CALIDAD.filter(papel => actuales[papel]?.acepto).length;
    return `${deCuantos(aceptados, PAPELES_CALIDAD.length)} papeles de la calidad tienen quien los aceptó`;
  },
  'Objetivos, riesgos y respuestas': pedido => {
    const { estado, total } = matrizDe(pedido);
    return `la matriz está ${ESTADO[estado]}, con ${plural(total, 'riesgo', 'riesgos')}`;
  },
  'Ética e independencia': pedido => {
    const personas = personasDelAnio(pedido);
    const ya = personas.filter(({ fecha }) => fecha).length;
    const sinDecidir = calidadDe(pedido.despacho).amenazas.filter(una => !una.decision).length;
    return `${deCuantos(ya, personas.length)} personas confirmaron su independencia, y hay ${plural(sinDecidir, 'amenaza', 'amenazas')} por decidir`;
  },
  'Realización de las auditorías': pedido => {
    const { consultas } = calidadDe(pedido.despacho);
    return `en el año hubo ${plural(delAnio(pedido, consultas).length, 'consulta', 'consultas')}`;
  },
  Recursos: pedido => {
    const { formacion } = pedido.despacho;
    const activas = losQueTrabajan(pedido.despacho);
    const conCursos = activas.filter(({ id }) =>
      formacion[id]?.cursos?.some(({ fecha }) => fecha.startsWith(anioDe(pedido))),
    );
    return `${deCuantos(conCursos.length, activas.length)} personas anotaron cursos en el año`;
  },
  Inspecciones: pedido => {
    const { inspecciones } = calidadDe(pedido.despacho);
    const hechas = delAnio(
      pedido,
      inspecciones.flatMap(una => una.concluida ?? []),
    );
    if (hechas.length === 0) return 'en el año no se concluyó ninguna';
    const hallazgos = hechas.reduce((suma, una) => suma + una.hallazgos.length, 0);
    return `en el año se ${hechas.length === 1 ? 'concluyó una' : `concluyeron ${hechas.length}`}, con ${plural(hallazgos, 'hallazgo', 'hallazgos')}`;
  },
  Deficiencias: pedido => {
    const { deficiencias } = calidadDe(pedido.despacho);
    const abiertas = deficiencias.filter(({ estado }) => estado !== 'corregida').length;
    return `en el año hubo ${plural(delAnio(pedido, deficiencias).length, 'nueva', 'nuevas')}, y hay ${abiertas} por corregir`;
  },
};

export const parrafos = (pedido: Pedido): string[] =>
  Object.entries(AREAS).map(([area, ver]) => `${area}: ${ver(pedido)}.`);
