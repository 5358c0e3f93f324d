// La matriz de objetivos, riesgos y respuestas: la de siempre, con lo que el despacho valora y agrega.
import { createHash } from 'node:crypto';
import { BASE } from '../../../app/calidad/despacho/comun/base.ts';
import { contarMatriz, faltaParaAprobar } from '../../../app/calidad/despacho/comun/matriz.ts';
import type {
  Matriz,
  Objetivo,
  Riesgo,
  ValorDeRiesgo,
} from '../../../app/calidad/despacho/comun/registros.ts';
import type { Despacho } from '../datos.ts';
import { sonSocios } from '../despacho/papel.ts';
import { type Pedido, rechazar } from '../pedido.ts';
import {
  type Anotado,
  anotado,
  diaEnMexico,
  escrito,
  exigirQueResponda,
  hoyDe,
  idNuevo,
  nombreDe,
  unoDe,
  yaEsOtra,
} from './comun.ts';
import { calidadDe } from './guardado.ts';

declare module './guardado.ts' {
  interface Calidad {
    valoraciones: Valoracion[];
    propios: RiesgoPropio[];
    aprobaciones: Aprobacion[];
  }
}

export interface Valoracion extends Anotado {
  riesgo: string;
  valor: ValorDeRiesgo;
  respuesta: string | null;
}

export interface RiesgoPropio extends Anotado {
  id: string;
  componente: string;
  texto: string;
}

export interface Aprobacion extends Anotado {
  version: string;
  conclusion: string;
  /** De lo que se aprobó, y quiénes eran socios. */
  huella: string;
  socios: string[];
}

const VALORES = ['alto', 'medio', 'bajo', 'no_aplica'] as const;

function componentesDe(despacho: Despacho): Objetivo[] {
  const { propios, valoraciones } = calidadDe(despacho);
  const ultimas = new Map(valoraciones.map(una => [una.riesgo, una]));
  const valorado = (riesgo: Omit<Riesgo, 'valor' | 'respuesta'>): Riesgo => {
    const { valor = null, respuesta = null, quien, fecha } = ultimas.get(riesgo.id) ?? {};
    const dicho = quien && fecha && { quien: nombreDe(despacho, quien) ?? '', fecha };
    return { ...riesgo, valor, respuesta, ...dicho };
  };
  return BASE.componentes.map(objetivo => ({
    ...objetivo,
    riesgos: [
      ...objetivo.riesgos.map(riesgo => valorado({ ...riesgo, propio: false })),
      ...propios
        .filter(({ componente }) => componente === objetivo.id)
        .map(({ id, texto }) =>
          valorado({ id, texto, cita: '', ia: false, varemo: [], propio: true }),
        ),
    ],
  }));
}

const huellaDe = (componentes: readonly Objetivo[]): string =>
  createHash('sha256')
    .update(
      JSON.stringify(
        componentes.flatMap(({ riesgos }) =>
          riesgos.map(({ id, texto, varemo, valor, respuesta }) => [
            id,
            texto,
            varemo,
            valor,
            respuesta,
          ]),
        ),
      ),
    )
    .digest('hex')
    .slice(0, 32);

const sociosDe = (despacho: Despacho): string[] =>
  sonSocios(despacho)
    .map(({ id }) => id)
    .sort();

/** El mismo día del año siguiente. */
const unAnioDespues = (dia: string): string => `${Number(dia.slice(0, 4)) + 1}${dia.slice(4)}`;

export function matrizDe(pedido: Pick<Pedido, 'despacho' | 'ahora'>): Matriz {
  const { despacho } = pedido;
  const componentes = componentesDe(despacho);
  const huella = huellaDe(componentes);
  const { aprobaciones } = calidadDe(despacho);
  const ultima = aprobaciones.at(-1);
  const porque: Matriz['porque'] = ultima
    ? [
        ...(ultima.huella === huella ? [] : (['cambio'] as const)),
        ...(ultima.socios.join() === sociosDe(despacho).join() ? [] : (['socios'] as const)),
        ...(hoyDe(pedido) > unAnioDespues(diaEnMexico(ultima.fecha)) ? (['anio'] as const) : []),
      ]
    : [];
  const vigente = porque.length === 0 ? 'aprobada' : 'por_revisar';
  return {
    componentes,
    huella,
    ...contarMatriz(componentes),
    porque,
    valores: BASE.valores,
    estado: ultima ? vigente : 'sin_aprobar',
    aprobaciones: aprobaciones.map(({ fecha, quien, version, conclusion }) => ({
      fecha,
      quien: nombreDe(despacho, quien) ?? '',
      version,
      conclusion,
    })),
  };
}

const valorDicho = (dicho: unknown) => unoDe(VALORES, dicho, 'Falta qué tan alto es el riesgo.');

export function valorar(pedido: Pedido): void {
  exigirQueResponda(pedido, 'llevar_la_matriz');
  const { cuerpo, despacho } = pedido;
  const riesgo = componentesDe(despacho)
    .flatMap(({ riesgos }) => riesgos)
    .find(({ id }) => id === cuerpo.riesgo);
  if (!riesgo) rechazar(404, 'No encontré ese riesgo en la matriz.');
  const valor = valorDicho(cuerpo.valor);
  const respuesta = escrito(cuerpo.respuesta, 0, '') || null;
  const yaEsta = riesgo.valor === valor && riesgo.respuesta === respuesta;
  if (!yaEsta && yaEsOtra(cuerpo, riesgo.fecha))
    rechazar(409, `${riesgo.quien} lo valoró mientras escribías: mira lo suyo antes de cambiarlo.`);
  calidadDe(despacho).valoraciones.push({
    riesgo: riesgo.id,
    valor,
    respuesta,
    ...anotado(pedido),
  });
}

export function agregarRiesgo(pedido: Pedido): void {
  exigirQueResponda(pedido, 'llevar_la_matriz');
  const { cuerpo, despacho } = pedido;
  const { propios, valoraciones } = calidadDe(despacho);
  const componente = unoDe(
    BASE.componentes.map(({ id }) => id),
    cuerpo.componente,
    'Falta a qué objetivo toca.',
  );
  const texto = escrito(cuerpo.texto, 10, 'Escribe el riesgo, en una frase.');
  const respuesta = escrito(cuerpo.respuesta, 10, 'Escribe lo que hace tu despacho.');
  const valor = valorDicho(cuerpo.valor);
  const id = idNuevo('propio', propios);
  propios.push({ id, componente, texto, ...anotado(pedido) });
  valoraciones.push({ riesgo: id, valor, respuesta, ...anotado(pedido) });
}

export function aprobarMatriz(pedido: Pedido): void {
  exigirQueResponda(pedido, 'llevar_la_matriz');
  const { cuerpo, despacho } = pedido;
  const matriz = matrizDe(pedido);
  const conclusion = escrito(
    ...([cuerpo.conclusion, 20] as const),
    'Escribe tu conclusión: qué revisaste y por qué alcanzan.',
  );
  if (matriz.estado === 'aprobada')
    rechazar(409, `Ya la aprobó ${matriz.aprobaciones.at(-1)!.quien}.`);
  if (cuerpo.huella !== matriz.huella)
    rechazar(409, 'La matriz cambió mientras la leías: revísala otra vez y apruébala.');
  const falta = faltaParaAprobar(matriz);
  if (falta) rechazar(409, falta);
  calidadDe(despacho).aprobaciones.push({
    version: escrito(cuerpo.version, 0, ''),
    conclusion,
    ...anotado(pedido),
    huella: matriz.huella,
    socios: sociosDe(despacho),
  });
}
