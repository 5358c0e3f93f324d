// Lo que el despacho lleva de su calidad: lo lee todo el despacho, y cada cosa la anota quien responde de ella.
import type {
  FirmQuality,
  FirmQualityChange,
} from '../../../app/calidad/despacho/comun/registros.ts';
import { losQueTrabajan } from '../despacho/papel.ts';
import { type Pedido, rechazar } from '../pedido.ts';
import { anotarAmenaza, decidirAmenaza, porDecidir, verAmenazas } from './amenazas.ts';
import { anioDe, respondePor } from './comun.ts';
import { anotarConsulta, verConsultas } from './consultas.ts';
import {
  anotarAccion,
  anotarCausa,
  anotarDeficiencia,
  anotarPrueba,
  verDeficiencias,
} from './deficiencias.ts';
import { avisoDelAnio, evaluar, verEvaluacion } from './evaluacion.ts';
import { calidadDe } from './guardado.ts';
import { confirmar, confirmo, verIndependencia } from './independencia.ts';
import {
  asignar,
  cambiarCiclo,
  concluirInspeccion,
  porHacer,
  sortear,
  verInspecciones,
} from './inspecciones.ts';
import { agregarRiesgo, aprobarMatriz, matrizDe, valorar } from './matriz.ts';
import { recibirTutor, verTutor } from './tutor.ts';

export function calidad(pedido: Pedido): FirmQuality {
  const { despacho, persona: yo } = pedido;
  const veElTutor = respondePor(pedido, 'ver_el_tutor');
  return {
    anio: anioDe(pedido),
    yo: yo.id,
    matriz: matrizDe(pedido),
    ...verInspecciones(pedido),
    deficiencias: verDeficiencias(despacho),
    consultas: verConsultas(despacho),
    independencia: verIndependencia(pedido),
    ...verAmenazas(pedido),
    ...verEvaluacion(pedido),
    gente: losQueTrabajan(despacho).map(({ id, nombre }) => ({ id, nombre })),
    ...(veElTutor && { capacitacion: verTutor(despacho) }),
    puede: {
      matriz: respondePor(pedido, 'llevar_la_matriz'),
      seguimiento: respondePor(pedido, 'llevar_el_seguimiento'),
      independencia: respondePor(pedido, 'decidir_amenazas'),
      evaluacion: respondePor(pedido, 'concluir_la_evaluacion'),
      anotar: true,
      capacitacion: veElTutor,
    },
  };
}

const CAMBIOS: Readonly<Record<FirmQualityChange['tipo'], (pedido: Pedido) => void>> = {
  matriz_valorar: valorar,
  matriz_riesgo: agregarRiesgo,
  matriz_aprobar: aprobarMatriz,
  sortear,
  ciclo: cambiarCiclo,
  inspeccion_asignar: asignar,
  inspeccion_concluir: concluirInspeccion,
  deficiencia: anotarDeficiencia,
  deficiencia_causa: anotarCausa,
  deficiencia_accion: anotarAccion,
  deficiencia_prueba: anotarPrueba,
  consulta: anotarConsulta,
  independencia: confirmar,
  amenaza: anotarAmenaza,
  amenaza_decidir: decidirAmenaza,
  evaluacion: evaluar,
  tutor: recibirTutor,
};

/** Lo que tarda en volver a mandarlo quien no supo si llegó. */
const OTRA_VEZ = 10 * 60_000;

/** Mandarlos otra vez no agrega nada, y entretanto alguien más pudo dejarlo de otra manera. */
const SE_REPITEN: ReadonlySet<string> = new Set<FirmQualityChange['tipo']>([
  ...(['matriz_valorar', 'sortear', 'ciclo', 'inspeccion_asignar'] as const),
  ...(['independencia', 'tutor'] as const),
]);

/** Sólo se agrega lo que cambió: dos personas a la vez no se quitan nada. */
export function anotarCalidad(pedido: Pedido): FirmQuality {
  const { cuerpo, despacho, persona, ahora } = pedido;
  const tipo = String(cuerpo.tipo);
  if (!Object.hasOwn(CAMBIOS, tipo)) return rechazar(400, 'No se entendió qué se anota.');
  const { ultimos } = calidadDe(despacho);
  const antes = ultimos[persona.id];
  const dicho = JSON.stringify(cuerpo);
  const seRepite = SE_REPITEN.has(tipo);
  const repetido = antes?.dicho === dicho && ahora - antes.ahora < OTRA_VEZ;
  if (seRepite || !repetido) CAMBIOS[tipo as FirmQualityChange['tipo']](pedido);
  if (!seRepite) ultimos[persona.id] = { dicho, ahora };
  return calidad(pedido);
}

/** Lo que espera de quien pregunta. */
export const calidadEspera = (pedido: Pedido) => ({
  anio: anioDe(pedido),
  independencia: !confirmo(pedido, pedido.persona),
  inspecciones: porHacer(pedido).length,
  amenazas: porDecidir(pedido),
  evaluacion: avisoDelAnio(pedido),
});
