import { join } from 'node:path';
import { version } from '../../../../package.json';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { cuentaDeEjemplo, foto as deNube } from '../../../cimientos/nube/principal/ejemplo.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { estaEnfrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { AccessEvent } from '../../../despacho/accesos/principal/cola.ts';
import { mandarEstadoCompu } from '../../../despacho/cuenta/principal/operaciones.ts';
import { paraLaPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import type { Espera } from '../../../equipo/entre_compus/comun/registros.ts';
import type { Decision, DecisionList } from '../../decisiones/comun/registros.ts';
import { type Cual, copiasDe } from '../comun/de_esa.ts';
import { loQueLeToca, porAprobar } from '../comun/fila.ts';
import { resumenJunto } from '../comun/juntar.ts';
import { loQueEspera } from '../comun/pastillas.ts';
import { copiasDelDespacho as tabla } from '../comun/puente.ts';
import type { CopyEntry, CopyListing, PaperRequestView } from '../comun/registros.ts';
import { comoSeContestaAqui, deQuienHacePapeles } from '../comun/resumen.ts';
import { porMandar, sinFirma } from '../comun/sin_firma.ts';
import { cadaPapelUnaVez } from '../comun/una_vez.ts';
import { conLoDecidido, contestadoEnEquipo, type Decidida } from '../comun/ya_decidido.ts';
import { conocidasDeFoto, crearEjemplo, crearListaDeFoto, foto } from './ejemplo.ts';
import { crearBajar, type Lista, paraVer } from './lista/bajar.ts';
import { crearConocidas, huellaDeEmpresa } from './lista/conocidas.ts';
import { crearTabla } from './lista/tabla.ts';
import { crearAbrirPapel, PASO_S } from './papeles/abrir.ts';
import { crearBorrar } from './papeles/borrar.ts';
import { CADA, crearPedidos } from './papeles/pedidos.ts';
import { crearAplicar } from './ronda/aplicar.ts';
import { crearAviso } from './ronda/aviso.ts';
import { crearEstadoCompu } from './ronda/estado_compu.ts';
import { crearPublicar } from './ronda/publicar.ts';
import { crearVigilar } from './ronda/vigilar.ts';

/** Lo que se espera a saber qué ha decidido la persona. */
const PACIENCIA = 5000;

interface Necesita {
  base: Base;
  nube: Nube;
  sellos: Pick<Sellos, 'persona'>;
  accesos: {
    anotarAcceso(suyo: Omit<AccessEvent, 'id' | 'cuando'> & { cuando?: string }): Promise<boolean>;
    mandarAccesos(): Promise<void>;
  };
  auditorias: {
    listaAuditorias(): Promise<ListaDeAuditorias>;
    delDespacho(): Promise<readonly FirmAuditRow[]>;
    delDespachoSabidas(): readonly FirmAuditRow[];
    anunciarAuditorias(): Promise<unknown>;
  };
  conteos: { tomaRecibir(): Promise<unknown> };
  decisiones: { misDecisiones(): Promise<DecisionList>; sabidas(): readonly Decision[] };
  entreCompus: {
    decirlo: Parameters<typeof crearAplicar>[0]['decirlo'];
    esperaDe(trabajo: Trabajo): Espera | null;
  };
  fila: { contestan(): Promise<readonly string[]> };
  platicas: { contestarEscritos(): Promise<void> };
  reparto: { vueltaEquipo(): Promise<unknown> };
  tiempo: { mandarTiempo(trabajo: string): Promise<unknown> };
}

/** Las copias que ya están en esta compu, para quien las enseña o decide en ellas. */
export interface CopiasBajadas {
  carpeta(): string;
  /** La última lista, sin preguntar; null si en esta corrida no se ha bajado. */
  ultima(): CopyListing | null;
  bajarVistas: Lista['bajarVistas'];
  /** Las que se pueden leer de la auditoría de esa compu, la más nueva primero. */
  copiasDe(cual: Cual): CopyEntry[];
  /** Todas, también las que no se pueden leer. */
  todas(): readonly CopyEntry[];
  /** Las de varias compus se ven en una sola. */
  juntas(): boolean;
}

export function copiasDelDespacho(casa: Necesita) {
  const { base, nube, fila } = casa;
  const hayNube = async () => (await nube.configNube()) !== null;
  const carpeta = () =>
    base.sistema.entorno.VAREMO_VISTAS ||
    join(base.foto ? base.datos : base.casaVaremo(), 'vistas');
  const papeles = () => join(carpeta(), 'papeles');
  const decir = (pedidos: PaperRequestView[]) => avisar(base.estado, tabla.alPedidos, pedidos);

  // Lo que esta compu publica.
  const prendida = () => aviso.prendida() === true;
  const { publicarVista, publicando } = crearPublicar({
    ...base,
    hayNube,
    prendida,
    faltaron: () => aviso.cambio(),
  });
  const aplicarDecisiones = crearAplicar({
    ...base,
    hayNube,
    publicarVista,
    trabajos: fila.contestan,
    persona: casa.sellos.persona,
    mandarTiempo: trabajo => casa.tiempo.mandarTiempo(trabajo),
    decirlo: una => casa.entreCompus.decirlo(una),
    alAcabar(aplicadas) {
      void casa.platicas.contestarEscritos();
      if (aplicadas.length === 0) return;
      // Pudo cambiar de quién es: quién la firma, o quién revisa su calidad. También aquí se deja de preguntar.
      base.avisarAuditorias();
      void aparte(() => casa.auditorias.anunciarAuditorias(), base.anotar);
    },
  });
  const aviso = crearAviso({
    ...base,
    publicarVista,
    aplicarDecisiones,
    trabajos: fila.contestan,
    async empresaDe(trabajo) {
      const [config, alta] = await Promise.all([
        nube.configNube(),
        base.registro.leerAlta(trabajo),
      ]);
      return config && alta && huellaDeEmpresa(config, alta);
    },
    recibirConteos: () => casa.conteos.tomaRecibir(),
    otroAviso: () => casa.reparto.vueltaEquipo(),
    leerCuenta: nube.leerCuenta,
  });
  const vigilarVista = crearVigilar({
    puerta,
    abierta: base.abierta,
    prendida,
    publicando,
    publicarVista,
    laMiran: aviso.laMiran,
  });
  nube.alLeerCuenta(({ datos }) => {
    if (typeof datos?.copia_socio === 'boolean') aviso.seSupo(datos.copia_socio);
  });

  // Lo que baja de las demás.
  const avisarEstado = crearEstadoCompu({
    configNube: nube.configNube,
    mandar: mandarEstadoCompu,
    app: version,
  });
  let quienFirma = '';
  const deLaNube = crearBajar({
    ...base,
    carpeta,
    hayNube,
    avisarEstado,
    alLlegar: () => avisar(base.estado, tabla.alCopias),
    alBajar({ vistas = [] }) {
      // Si deja de verla por firmarla o llevarla, en su cuenta se le dice quién lo cambió.
      const hoy = JSON.stringify([
        sinFirma(vistas).map(({ clave }) => clave),
        vistas.map(({ empresa, ejercicio, porque }) => [empresa, ejercicio, porque]),
      ]);
      if (hoy !== quienFirma) avisar(base.estado, tabla.alCambiarSinFirma);
      quienFirma = hoy;
    },
    async alBorrar(borradas) {
      for (const una of borradas) await casa.accesos.anotarAcceso({ que: 'borro', ...una });
    },
    alContestar({ sin_acceso }) {
      void casa.accesos.mandarAccesos().catch(() => {});
      // Desde que se sabe, aquí ya nadie decide con esa cuenta.
      if (sin_acceso) void nube.leerCuenta().catch(() => {});
    },
  });
  const lista = base.foto ? crearListaDeFoto({ ...base, carpeta }) : deLaNube;
  const juntas = () => entreCompusPrendido(base.sistema) && (!base.foto || foto.juntas);
  const bajadas: CopiasBajadas = {
    carpeta,
    juntas,
    bajarVistas: lista.bajarVistas,
    ultima() {
      const suya = lista.ultima();
      // Un recorrido de fotos tarda más de lo que vale una lista, y ahí no viene otra.
      return suya && paraVer(suya, base.foto ? suya.t : Date.now());
    },
    copiasDe: cual => copiasDe(lista.copias(), cual),
    todas: lista.copias,
  };
  const pedidos = crearPedidos({
    ...base,
    puerta,
    carpeta,
    hayNube,
    copiasDe: bajadas.copiasDe,
    alCambiar: decir,
  });
  const abrir = crearAbrirPapel({
    puerta,
    papeles,
    pedidos,
    escritorio: base.escritorio,
    alCambiar: decir,
    copias: lista.copias,
  });
  /** A quien le quitaron una auditoría no se le queda su copia, aunque nunca la vuelva a mirar. */
  async function quitarLasQueYaNo(): Promise<void> {
    const hay = await puerta.listar(carpeta()).catch(() => []);
    if (hay.some(una => una.carpeta && una.nombre.includes('-'))) await lista.bajarVistas(true);
  }
  if (!base.foto) nube.alCambiarAcceso(quitarLasQueYaNo);
  const conocidas = base.foto
    ? async () => conocidasDeFoto(lista.ultima()?.r)
    : crearConocidas({
        configNube: nube.configNube,
        listaAuditorias: () => casa.auditorias.listaAuditorias(),
        anunciadas: () => casa.auditorias.delDespachoSabidas(),
      });
  /** Lo que ya se decidió de lo que espera en las demás compus: desde su copia, o en el panel de una que también es de ésta. */
  const decididas = (mias: Readonly<Record<string, Trabajo>> = {}): Decidida[] => [
    ...casa.decisiones.sabidas(),
    ...Object.entries(mias).flatMap(([clave, trabajo]) =>
      contestadoEnEquipo(clave, casa.entreCompus.esperaDe(trabajo)),
    ),
  ];
  const lePasaron = (trabajo: Trabajo | null) =>
    trabajo ? paraLaPantalla(casa.entreCompus.esperaDe(trabajo)).mePasaron : 0;
  /** La llevan varios, por lo que dejan en su carpeta del equipo: se sabe también con la copia apagada. */
  function laLlevanVarios(trabajo: Trabajo): boolean {
    const { activo = false, gente } = casa.entreCompus.esperaDe(trabajo) ?? {};
    return gente ? gente.length > 0 : activo;
  }
  const borrarPapelesBajados = crearBorrar({ papeles, leerPedidos: pedidos.leerPedidos });

  return {
    ...bajadas,
    /** Para la semana y la agenda, que cuentan lo mismo que la tabla: sin lo que la persona ya decidió en ellas. */
    async bajarPronto(forzar?: boolean) {
      const r = await lista.bajarPronto(forzar);
      if (!('vistas' in r && r.vistas)) return r;
      const { compu, mias } = await conocidas();
      return {
        ...r,
        vistas: cadaPapelUnaVez(conLoDecidido(r.vistas, decididas(mias), compu), compu),
      };
    },
    /** Lo que la tabla sabe de las auditorías de esta compu, y como cuenta cada una: en otra lista se dice lo mismo. */
    conocidas,
    loQueEspera,
    comoSeContestaAqui,
    deQuienHacePapeles,
    lePasaron,
    laLlevanVarios,
    porAprobar,
    loQueLeToca,
    resumenJunto,
    publicarVista,
    /** De lo que ya se bajó. */
    async sinFirma() {
      const sinRed = lista.ultima()?.r.sin_red;
      const { sigueSiendoSocio } = nube;
      const hay = sinFirma(lista.copias(), (await conocidas()).mias, { sinRed, sigueSiendoSocio });
      if (hay.length === 0) return hay;
      // Sin internet tarda en rendirse: entonces vale lo último que se supo.
      const mias = await aLoMas(PACIENCIA, casa.decisiones.misDecisiones());
      const decididas = mias?.decisiones ?? casa.decisiones.sabidas();
      return porMandar(hay, lista.copias(), decididas, sigueSiendoSocio);
    },
    /** Null mientras nadie lo diga. */
    copiaPrendida: aviso.prendida,
    atenderAviso: aviso.atenderAviso,
    aplicarDecisiones,
    leerPedidos: pedidos.leerPedidos,
    segundosDe: abrir.segundosDe,
    /** La copia del despacho se prendió o se apagó desde aquí: se vuelve a bajar y a publicar todo. */
    cambioLaCopia(estaPrendida: boolean): void {
      aviso.cambio(estaPrendida);
      lista.olvidar();
    },
    /** En esta compu ya trabaja otra persona: los papeles que pidió la de antes no son suyos. */
    async cambioLaPersona(): Promise<void> {
      await borrarPapelesBajados(true);
      await pedidos.olvidar();
      lista.olvidar();
    },
    quitarLasQueYaNo,
    /** Todas las copias se publican otra vez, con la llave nueva. */
    cambioLaLlave: () => aviso.cambio(),
    da: {
      respuestas: {
        ...crearTabla({
          lista,
          juntas,
          decididas,
          lePasaron,
          laLlevanVarios,
          esperarYo: nube.esperarYo,
          cuenta: base.foto ? async () => cuentaDeEjemplo(deNube.cuenta) : nube.cuentaParaElReparto,
          copiaPrendida: () => nube.ultimaCuenta()?.datos?.copia_socio ?? aviso.prendida(),
          conocidas,
          leerNombres: async () => base.foto || casa.auditorias.delDespacho(),
          sigueSiendoSocio: nube.sigueSiendoSocio,
          estaEnfrente: () => estaEnfrente(base.estado, base.escritorio),
        }),
        ...pedidos.respuestas,
        ...abrir.respuestas,
      },
      ejemplo: crearEjemplo(bajadas.copiasDe),
      ...(!base.foto && {
        ritmo: {
          alAbrir: [[MINUTO, quitarLasQueYaNo]],
          cada: [
            [6 * HORA, quitarLasQueYaNo],
            [2 * SEGUNDO, vigilarVista],
            [PASO_S * SEGUNDO, abrir.contar],
            [CADA, pedidos.revisarPedidos],
            // Que cada copia diga la hora de hoy, aunque nadie abra su auditoría.
            [HORA, async () => publicarVista(await fila.contestan(), true)],
            [HORA, () => borrarPapelesBajados(false)],
          ],
        },
        limpiezas: [() => borrarPapelesBajados(false)],
        alSalir: [() => borrarPapelesBajados(true)],
      }),
    } satisfies Da,
  };
}
