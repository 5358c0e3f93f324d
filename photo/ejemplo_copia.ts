// La copia de la auditoría inventada, como la ve quien no la lleva.
import type { WhoAmI } from '../app/cimientos/nube/comun/registros.ts';
import { comoTrabajo } from '../app/cimientos/nucleo/principal/estado.ts';
import type { PaperRequestView } from '../app/distancia/copias/comun/registros.ts';
import type {
  EntregaDeCopia,
  NotaDeCopia,
  PapelDeCopia,
  RegistroDeCopia,
  SoloVer,
} from '../app/distancia/mirar/comun/registros.ts';
import { CORRECCIONES } from './ejemplo_correcciones.ts';
import { PANEL } from './ejemplo_panel.ts';

const EMPRESA = 'a1'.repeat(16);
const COMPU = 'b2'.repeat(16);
const OTRA = 'c3'.repeat(16);
const QUIEN = 'la compu de María del Carmen Villaseñor Etcheverry';

const CON_ARCHIVO = ['listo', 'por_corregir', 'revisado'];
/** Uno que no viene en la copia. */
const SIN_ARCHIVO = 'Pagos provisionales';
/** Aprobado, y su copia del legajo todavía no tiene liga. */
export const SIN_LIGA = 'Cédula sumaria de clientes';
const SU_LEGAJO = 'https://ejemplo.sharepoint.com/legajo/papel.xlsx';

const papeles = PANEL.avance!.papeles.map(
  (papel): PapelDeCopia =>
    papel.nombre === 'Proveedores del extranjero'
      ? { ...papel, pedido_distancia: { persona_id: 'otra', quien: 'Luis Ortega' } }
      : papel,
);

const idDe = (i: number) => String(i).padStart(32, '0');
const indice: EntregaDeCopia[] = papeles
  .filter(({ estado, nombre }) => CON_ARCHIVO.includes(estado) && nombre !== SIN_ARCHIVO)
  .map(({ rubro, nombre, estado }, i) => ({
    id: idDe(i),
    archivo: `${nombre} (AGENTE).xlsx`,
    rubro,
    papel: nombre,
    huella: `v1-${i}`,
    nota: null,
    fuentes: [],
    leCambiaron: [],
    compu: COMPU,
    carpeta: comoTrabajo('/vistas/copia'),
    ...(estado === 'revisado' && nombre !== SIN_LIGA && { legajo: SU_LEGAJO }),
  }));

const nota = (titulo: string, mas: Partial<NotaDeCopia> = {}): NotaDeCopia => ({
  ruta: `${titulo}.md`,
  titulo,
  deUnPapel: false,
  paraElAsistente: false,
  ...mas,
});

const soloVer: SoloVer = {
  empresa: EMPRESA,
  compu: COMPU,
  carpeta: '/vistas/copia',
  quien: QUIEN,
  enLinea: true,
  sinRed: false,
  junta: false,
  texto: `La lleva ${QUIEN} · al día hace 4 minutos`,
  notas: [
    ...['Arqueo de caja', 'Conciliación bancaria', 'Recálculo de la depreciación'].map(papel =>
      nota(`Nota de revisión: ${papel}`, { deUnPapel: true }),
    ),
    nota('Acuerdos de la reunión de planeación'),
    nota('Estado de la auditoría', { paraElAsistente: true }),
    nota('Mapa de Bancos, 2026', { paraElAsistente: true }),
  ],
  indice,
  compus: [
    { compu: COMPU, quien: QUIEN, enLinea: true, actual: true },
    { compu: OTRA, quien: 'la compu de Julián Paz', enLinea: true, actual: false },
  ],
  decide: true,
  papel: 'socio',
  platica: true,
  platicaNota: '',
  socio: true,
  socioNota: '',
  enLineaTexto: `${QUIEN} la aplica en cuanto la reciba`,
  apagada: null,
};

const YO: WhoAmI = {
  rol: 'socio',
  porOmision: false,
  sinNube: false,
  titular: false,
  decide: true,
  nombre: 'Luis Ortega',
  personaId: 'p-luis',
};

/** La del socio que la firma, con su compu prendida. */
export const COPIA: RegistroDeCopia = {
  ...PANEL,
  trabajo: comoTrabajo('/vistas/copia'),
  avance: { ...PANEL.avance!, papeles },
  corridas: [],
  preguntas: [],
  entraron: [],
  ficha: null,
  propuestas: null,
  prepGasto: null,
  programa: null,
  programaLibro: null,
  legajo: null,
  programados: null,
  correcciones: { ...CORRECCIONES, yo: YO, esEncargado: false },
  soloVer,
  formas: {},
  toma: null,
};

export const copiaCon = (mas: Partial<SoloVer>): RegistroDeCopia => ({
  ...COPIA,
  soloVer: { ...soloVer, ...mas },
});

/** La misma, con su compu apagada, para el encargado. */
export const DEL_ENCARGADO = copiaCon({
  enLinea: false,
  papel: 'encargado',
  texto: `La lleva ${QUIEN} · de ayer a las 19:42`,
  apagada: `La compu de María del Carmen Villaseñor Etcheverry está apagada: lo que pidas o decidas le llega cuando se prenda.`,
});

/** Lo que ya se pidió: uno llegó, otro viene y del tercero nadie ha contestado. */
export const PEDIDOS: PaperRequestView[] = (
  [
    ['Conciliación bancaria', 'listo', 'Llegó: ábrelo', false],
    ['Memorándum de planeación', 'pedido', 'Pedido; llega en unos minutos', false],
    [
      'Cédula sumaria de activo fijo',
      'pedido',
      `Lo pediste hace más de dos días y ${QUIEN} no ha contestado.`,
      true,
    ],
  ] as const
).map(([papel, estado, texto, vencido], i) => {
  const { id, archivo, huella } = indice.find(una => una.papel === papel)!;
  return {
    id: `pedido-${i}`,
    empresa: EMPRESA,
    compu: COMPU,
    papel: id,
    archivo,
    quien: QUIEN,
    estado,
    texto,
    vencido,
    huella,
  };
});
