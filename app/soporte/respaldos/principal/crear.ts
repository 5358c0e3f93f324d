// Lo que se contesta del respaldo de esta compu. Las palabras y los colores son de `comun/vista.ts`.

import { basename } from 'node:path';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { porQueNo } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { NO_SE_PROBO } from '../comun/palabras.ts';
import { respaldos as tabla } from '../comun/puente.ts';
import type {
  BackupAuditState,
  BackupDrill,
  BackupView,
  ComoQuedo,
  DestinoDelRespaldo,
} from '../comun/registros.ts';
import { conSinDonde, juntas, porRevisarDonde, sinCarpeta, vista } from '../comun/vista.ts';
import { crearCorrida } from './corrida.ts';
import { LLENO } from './entrega.ts';
import { crearPrograma, type PiezasDelPrograma } from './programa.ts';

const ELIGE = 'Elige dónde guardar el respaldo';
const NO_SE_ELIGIO = 'No se pudo elegir esa carpeta.';
const NO_SE_RESPALDO = 'No se pudo respaldar ahora; intenta otra vez.';
const SIN_LEERLO =
  'El respaldo ya quedó, pero no se pudo leer cómo va: ábrelo otra vez en un momento.';
const SE_LLENO = 'No se pudo respaldar: se llenó el disco. Libera espacio e intenta otra vez.';

export interface PiezasDelRespaldo
  extends PiezasDelPrograma,
    Pick<Base, 'anotar' | 'estado' | 'foto' | 'trabajos'> {
  registro: Pick<Base['registro'], 'leerRegistro'>;
  escritorio: Pick<Base['escritorio'], 'elegirCarpeta'>;
  /** Esa carpeta no falta: ya contesta, o sólo tarda. */
  sigueAhi(trabajo: string): Promise<boolean>;
  /** Le avisa a la nube cómo quedó esta compu. */
  avisarEquipo: () => unknown;
  /** Las normas del despacho van al mismo lugar que el respaldo. */
  alElegir: () => unknown;
}

/** La clase del error con que acabó, sin nada más: lo demás puede decir una ruta. */
const claseDeError = (salida: string) =>
  salida.match(/\b\w*(?:Error|Exception|Timeout)\b/g)?.at(-1);

export function crearRespaldos(piezas: PiezasDelRespaldo) {
  const { anotar, estado } = piezas;
  const respaldo = crearPrograma(piezas);
  const { respaldarCompu, respaldando } = crearCorrida({
    ...piezas,
    respaldo,
    alAcabar() {
      void avisarRespaldo();
      void piezas.avisarEquipo();
    },
  });

  async function sinDondeRespaldar(
    lista: readonly BackupAuditState[],
    prefs: DestinoDelRespaldo,
  ): Promise<readonly string[]> {
    const porRevisar = porRevisarDonde(lista, prefs);
    if (porRevisar.length === 0) return [];
    return (await respaldo.destino(...porRevisar)).sin_donde ?? [];
  }

  /**
   * Las de la lista de esta compu que no se pueden leer: a ésas no las respalda ninguna corrida. La que sólo tarda en
   * contestar, como en una compu ocupada al abrir, sigue como quedó: si no vuelve, en un día se atrasa.
   */
  async function lasDeFuera(fuera: readonly string[]): Promise<BackupAuditState[]> {
    if (fuera.length === 0) return [];
    const sabidas = await respaldo.estado(fuera);
    if (!sabidas)
      return fuera.map(trabajo =>
        sinCarpeta({ trabajo, empresa: basename(trabajo), estado: 'falta' }),
      );
    return Promise.all(
      sabidas.map(async una =>
        (await piezas.sigueAhi(una.trabajo ?? '')) ? una : sinCarpeta(una),
      ),
    );
  }

  async function vistaRespaldo(simulacro: BackupDrill | null = null): Promise<BackupView> {
    const { recientes } = piezas.registro.leerRegistro();
    const trabajos = await piezas.trabajos();
    const [lista, prefs, fuera] = await Promise.all([
      respaldo.estado(trabajos),
      respaldo.destino(),
      lasDeFuera(recientes.filter(una => !trabajos.includes(una))),
    ]);
    // Sin respuesta no es que no haya nada: la página deja lo último que supo.
    if (trabajos.length > 0 && !lista?.length)
      throw new Error('no se supo cómo va el respaldo de ninguna');
    const suyas = [...(lista ?? []), ...fuera];
    const conDonde = conSinDonde(suyas, await sinDondeRespaldar(suyas, prefs));
    return { ...vista(conDonde, { prefs, simulacro }), respaldando: respaldando() };
  }

  const avisarRespaldo = () =>
    vistaRespaldo().then(
      dicha => avisar(estado, tabla.alRespaldo, dicha),
      () => {},
    );

  async function ahora(): Promise<ComoQuedo> {
    // Las de ahora: la que se dé de alta mientras tiene el suyo en unos minutos.
    const trabajos = await piezas.trabajos();
    const resultados = (await respaldarCompu({ forzar: true }).catch(() => [])) ?? [];
    const sinHacer = trabajos.some(
      trabajo =>
        !resultados.some(uno => uno.trabajo === trabajo && (uno.ok || uno.razon === 'prueba')),
    );
    const dicha = await vistaRespaldo().catch(() => ({ error: SIN_LEERLO }));
    // Sin la llave de un despacho no sirve intentarlo otra vez, y la hoja ya dice qué hacer.
    if (!sinHacer || resultados.some(uno => uno.razon === 'sin_despacho')) return dicha;
    // En un disco lleno tampoco se pudo anotar: su renglón sigue como estaba.
    const lleno = resultados.some(uno => LLENO.has(uno.detalle?.split(' ', 1)[0] ?? ''));
    return { ...dicha, error: lleno ? SE_LLENO : NO_SE_RESPALDO };
  }

  const respuestas: Respuestas<typeof tabla> = {
    respaldo: () => vistaRespaldo(),
    respaldarAhora: ahora,
    async probarRespaldo() {
      const { codigo, salida, pruebas } = await respaldo.simulacro(await piezas.trabajos());
      if (!pruebas) {
        const como = [`salió con ${codigo}`, claseDeError(salida)].filter(Boolean).join(', ');
        anotar(`respaldo: el simulacro no contestó (${como})`);
        return vistaRespaldo(NO_SE_PROBO);
      }
      const hecha = juntas(pruebas);
      if (hecha && !hecha.ok)
        anotar(
          `respaldo: el simulacro no pasó (${hecha.problemas?.length || hecha.razon || 'sin probar'})`,
        );
      return vistaRespaldo(hecha);
    },
    async elegirRespaldo() {
      const carpeta = await piezas.escritorio.elegirCarpeta({ titulo: ELIGE, boton: 'Elegir' });
      if (!carpeta) return vistaRespaldo().catch(() => ({}));
      const { codigo, salida } = await respaldo.elegir(carpeta);
      if (codigo !== 0) {
        const error = porQueNo(salida, NO_SE_ELIGIO);
        return { ...(await vistaRespaldo().catch(() => null)), error };
      }
      // Ya va ahí, aunque no se sepa cómo quedó.
      const dicha = ahora().finally(() => void piezas.alElegir());
      // El primero puede tardar: mientras, no se le pide otra vez que elija.
      void avisarRespaldo();
      return dicha;
    },
    dondeRespaldo: async () => (await vistaRespaldo()).donde?.ruta ?? null,
  };
  return { avisarRespaldo, respuestas, respaldarCompu, vistaRespaldo };
}
