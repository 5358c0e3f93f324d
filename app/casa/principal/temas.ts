// Los temas de la aplicación: qué necesita cada uno de los demás y qué le contesta a la página.
import { join } from 'node:path';
import { crearFechas } from '../../agenda/fechas/principal/crear.ts';
import { crearMientras } from '../../agenda/mientras/principal/crear.ts';
import { crearVisitas } from '../../agenda/visitas/principal/crear.ts';
import { ejemplo as copiaDeEjemplo } from '../../asistente/chat/principal/ejemplo.ts';
import { crearPortapapeles } from '../../asistente/chat/principal/portapapeles.ts';
import type { SesionesDeLaApp } from '../../asistente/sesiones/principal/crear.ts';
import {
  aclaracionesDeEjemplo,
  ejemplo as sesionesDeEjemplo,
} from '../../asistente/sesiones/principal/ejemplo.ts';
import { encenderSesiones } from '../../asistente/sesiones/principal/encender.ts';
import {
  estado as estadoDeClaude,
  uso,
} from '../../asistente/sesiones/principal/programa/claude.ts';
import { copias } from '../../auditorias/copias/principal/tema.ts';
import { crearEjemplo } from '../../auditorias/ejemplo/principal/crear.ts';
import { crearAlta } from '../../auditorias/lista/principal/alta.ts';
import { crearDespacho } from '../../auditorias/lista/principal/despacho.ts';
import {
  ejemplo as despachoDeEjemplo,
  foto as fotoDespacho,
} from '../../auditorias/lista/principal/ejemplo.ts';
import { enOneDrive } from '../../auditorias/lista/principal/en_onedrive.ts';
import { crearEquipo } from '../../auditorias/lista/principal/equipo.ts';
import { crearFirma } from '../../auditorias/lista/principal/firma.ts';
import { crearFuera } from '../../auditorias/lista/principal/fuera.ts';
import { revisarMudanza } from '../../auditorias/lista/principal/mudanza.ts';
import { crearPorCrear } from '../../auditorias/lista/principal/notas_por_crear.ts';
import { crearRenombrar } from '../../auditorias/lista/principal/renombrar.ts';
import { puerta } from '../../cimientos/carpetas/principal/puerta.ts';
import { crearGlosario } from '../../cimientos/glosario/principal/glosario.ts';
import { crearLetra } from '../../cimientos/marco/principal/letra.ts';
import { crearActualizacion } from '../../cimientos/nube/principal/actualizacion.ts';
import { cuantasPersonas } from '../../cimientos/nube/principal/cuenta.ts';
import { ejemplo as nubeDeEjemplo, nubeDeFoto } from '../../cimientos/nube/principal/ejemplo.ts';
import type { Nube } from '../../cimientos/nube/principal/nube.ts';
import { crearNube } from '../../cimientos/nube/principal/nube.ts';
import type { Auditorias } from '../../cimientos/nucleo/principal/auditorias.ts';
import { crearAuditorias } from '../../cimientos/nucleo/principal/auditorias.ts';
import type { Base } from '../../cimientos/nucleo/principal/base.ts';
import { ejemplo as auditoriasDeEjemplo } from '../../cimientos/nucleo/principal/ejemplo.ts';
import { avisar } from '../../cimientos/nucleo/principal/estado.ts';
import type { Da } from '../../cimientos/nucleo/principal/tema.ts';
import { ejemplo as panelDeEjemplo } from '../../cimientos/panel/principal/ejemplo.ts';
import { crearEnEsta } from '../../cimientos/panel/principal/en_esta.ts';
import { crearGuardar } from '../../cimientos/panel/principal/guardar.ts';
import type { Panel } from '../../cimientos/panel/principal/vuelta.ts';
import type { Respuestas } from '../../cimientos/puente/comun/tabla.ts';
import { crearAbrirArchivo } from '../../cimientos/rutas/principal/abrir.ts';
import { crearRutas } from '../../cimientos/rutas/principal/crear.ts';
import { crearClaude } from '../../compu/claude/principal/crear.ts';
import { ejemplo as claudeDeEjemplo } from '../../compu/claude/principal/ejemplo.ts';
import { crearVersionDeClaude } from '../../compu/claude/principal/version/crear.ts';
import { crearDisco } from '../../compu/disco/principal/crear.ts';
import { ejemplo as discoDeEjemplo } from '../../compu/disco/principal/ejemplo.ts';
import { crearEntrada } from '../../compu/entrada/principal/crear.ts';
import { abrirPrimerosPasos } from '../../compu/entrada/principal/primeros_pasos.ts';
import { crearCompu } from '../../compu/faltas/principal/crear.ts';
import { ejemplo as compuDeEjemplo } from '../../compu/faltas/principal/ejemplo.ts';
import type { ComoSalir } from '../../compu/faltas/principal/mover.ts';
import { crearGuia } from '../../compu/guia/principal/crear.ts';
import { ejemplo as guiaDeEjemplo } from '../../compu/guia/principal/ejemplo.ts';
import { queCumplen } from '../../compu/guia/principal/tuyo.ts';
import { crearPreparacion } from '../../compu/linux/principal/crear.ts';
import { ejemplo as linuxDeEjemplo } from '../../compu/linux/principal/ejemplo.ts';
import { crearPaquetes } from '../../compu/paquetes/principal/crear.ts';
import { ejemplo as paquetesDeEjemplo } from '../../compu/paquetes/principal/ejemplo.ts';
import { crearAlEquipo } from '../../dudas/al_equipo/principal/crear.ts';
import { crearCliente } from '../../dudas/cliente/principal/crear.ts';
import { crearCorrecciones } from '../../dudas/correcciones/principal/crear.ts';
import { contestarNotas, crearNotas } from '../../dudas/notas/principal/crear.ts';
import { ejemplo as notasDeEjemplo } from '../../dudas/notas/principal/ejemplo.ts';
import { crearPendientes } from '../../dudas/pendientes/principal/crear.ts';
import { pendientesParaPlaticar } from '../../dudas/pendientes/principal/platica.ts';
import { correccionParaPlatica } from '../../dudas/platicas/principal/correccion.ts';
import { crearRespuestas, medirRespuestas } from '../../dudas/respuestas/principal/crear.ts';
import { crearTarjetas, tarjetasDelChat } from '../../dudas/tarjetas/principal/crear.ts';
import { crearEncabezado } from '../../dudas/tarjetas/principal/encabezado.ts';
import { crearCapacidad } from '../../fila/capacidad/principal/crear.ts';
import { ejemplo as capacidadDeEjemplo } from '../../fila/capacidad/principal/ejemplo.ts';
import { rutina } from '../../fila/rutina/principal/tema.ts';
import { crearCarpetaFila } from '../../fila/turnos/principal/carpeta.ts';
import { crearFila } from '../../fila/turnos/principal/crear.ts';
import { ejemplo as filaDeEjemplo } from '../../fila/turnos/principal/ejemplo.ts';
import type { Limites } from '../../fila/turnos/principal/limites.ts';
import { crearLimites } from '../../fila/turnos/principal/limites.ts';
import { crearLeyes } from '../../fuentes/leyes/principal/crear.ts';
import { ejemplo as leyesDeEjemplo } from '../../fuentes/leyes/principal/ejemplo.ts';
import { avisoDelAlta } from '../../fuentes/ligas/comun/aviso.ts';
import { ejemplo as ligasDeEjemplo } from '../../fuentes/ligas/principal/ejemplo.ts';
import { crearMicrosoft } from '../../fuentes/ligas/principal/microsoft.ts';
import { crearLigas } from '../../fuentes/ligas/principal/panel.ts';
import { crearCompartir } from '../../fuentes/plantillas/principal/compartir.ts';
import { crearPlantillas } from '../../fuentes/plantillas/principal/crear.ts';
import { crearEnLaAuditoria } from '../../fuentes/plantillas/principal/en_la_auditoria.ts';
import { sat } from '../../fuentes/sat/principal/tema.ts';
import { crearCalificacion } from '../../papeles/calificacion/principal/crear.ts';
import { ejemplo as calificacionDeEjemplo } from '../../papeles/calificacion/principal/ejemplo.ts';
import { crearAbrirPapeles } from '../../papeles/lista/principal/abrir.ts';
import { crearMejoras } from '../../papeles/mejoras/principal/crear.ts';
import { ejemplo as mejorasDeEjemplo } from '../../papeles/mejoras/principal/ejemplo.ts';
import { crearRevision } from '../../papeles/revision/principal/crear.ts';
import { ejemplo as revisionDeEjemplo } from '../../papeles/revision/principal/ejemplo.ts';
import { crearTiempo } from '../../papeles/revision/principal/tiempo.ts';
import { crearTutor } from '../../papeles/tutor/principal/crear.ts';
import { ejemplo as tutorDeEjemplo } from '../../papeles/tutor/principal/ejemplo.ts';
import { crearAyuda } from '../../soporte/version/principal/ayuda.ts';
import { ejemplo as ayudaDeEjemplo } from '../../soporte/version/principal/ejemplo.ts';
import { crearVersiones } from '../../soporte/version/principal/versiones.ts';
import { PUENTE } from '../comun/puente.ts';
import { armar, deCadaTema, junto } from './armar.ts';
import { crearElPanel } from './panel.ts';

/** Los que ya dicen en su `tema.ts` qué necesitan y qué dan. Uno nuevo es un renglón aquí. */
const TEMAS = { rutina, copias, sat };

export type Temas = ReturnType<typeof crearTemas>;

/** `salida`: cómo se cierra la aplicación para abrirse desde otro lugar. */
export function crearTemas(base: Base, salida: ComoSalir) {
  const { foto, datos, estado, escritorio, sistema } = base;
  const { VAREMO_FOTO_LETRA, VAREMO_FOTO_TEXTO } = sistema.entorno;

  const casa = armar(TEMAS, {
    base,
    // Los que todavía se arman aquí.
    get auditorias(): Pick<Auditorias, 'abrirAuditoria'> {
      return auditorias;
    },
    get limites(): Limites {
      return limites;
    },
    get nube(): Nube {
      return nube;
    },
    get panel(): Pick<Panel, 'otraVueltaPronto'> {
      return panel;
    },
    get sesiones(): Pick<SesionesDeLaApp, 'trabaja' | 'ponerAlDia'> {
      return sesiones;
    },
  });

  const letra = crearLetra({
    archivo: foto ? null : join(datos, 'apariencia.json'),
    ...(foto && { inicial: { letra: VAREMO_FOTO_LETRA, texto: VAREMO_FOTO_TEXTO } }),
    ventana: () => estado.ventana,
  });

  const nubeDeVerdad = crearNube({
    ...base,
    actualizacion: crearActualizacion(datos),
    decir: aviso => avisar(estado, PUENTE.alRed, aviso),
  });
  const nube = foto ? nubeDeFoto(nubeDeVerdad, sistema.entorno) : nubeDeVerdad;

  const preparacion = crearPreparacion(base);
  const paquetes = crearPaquetes({ ...base, ...preparacion });

  const carpetaFila = crearCarpetaFila(base);
  const limites = crearLimites({
    copia: carpetaFila,
    archivo: join(datos, 'limites.json'),
    preguntar: () => uso(base, base.entorno()),
    decir: vista => avisar(estado, PUENTE.alLimites, vista),
  });

  const sesiones = encenderSesiones({
    ...base,
    revisarRed: nube.revisarRed,
    tarjetas: tarjetasDelChat(puerta),
    pendientes: pendientesParaPlaticar(base),
    seMudo: async (trabajo, alta) => (await revisarMudanza(trabajo, alta)) !== null,
    correccion: (...cual) => correccionParaPlatica({ ...base, nube }, ...cual),
    cuentaLista: como => claude.cuentaLista(como),
    // En las fotos, el límite es el del ejemplo.
    ...(!foto && { limites: limites.paraPausas, alLimite: limites.anotarLimites }),
  });

  const calificacion = crearCalificacion({ ...base, ...sesiones });

  const leerRespuestas = medirRespuestas({ ...limites, trabaja: sesiones.trabaja });

  const fila = crearFila({
    ...base,
    carpeta: carpetaFila,
    nube,
    limites: () => limites.paraPanel(limites.leerLimites()),
    auditorias: () => auditorias.listaAuditorias(),
    decirle: sesiones.decirle,
    leerLimites: limites.leerLimites,
    prepDe: sesiones.prepDe,
    copiaInicialDe: trabajo => casa.copias.copiaInicialDe(trabajo),
    deOtros: {
      rutina: casa.rutina.leer,
      listaParaClientes: suya => claude.listaParaClientes(suya),
      cambiaDeCuenta: () => claude.cambiaDeCuenta(),
    },
    pasos: [calificacion.paso, ...casa.rutina.da.pasosDeLaFila, leerRespuestas.revisar],
    preguntarCuenta: () => estadoDeClaude(base, base.entorno()),
  });

  const claude = crearClaude({
    ...{ ...base, fila, sesiones },
    carpeta: carpetaFila,
    olvidarLimites: limites.olvidarLimites,
    tambien: () => ({ preparando: preparacion.preparandoLinux(), ...leyes.trabajo() }),
    prepararLinux: preparacion.enVezDeInstalar,
  });
  const versiones = crearVersiones({ ...base, nube });
  const versionDeClaude = crearVersionDeClaude({ ...base, ...versiones });

  const compu = crearCompu({
    ...{ ...base, avisos: fila.avisos, salida },
    estadoDeClaude: () => estadoDeClaude(base, base.entorno()),
    probarClaude: versionDeClaude.probarClaude,
    deOtros: { ...preparacion, ...paquetes },
  });

  const mientras = crearMientras({
    ...base,
    limites: limites.leerLimites,
    alHallar: () => panel.otraVueltaPronto(),
  });

  const ligas = crearLigas({
    ...base,
    contar: mientras.contar,
    estadoMicrosoft: () => microsoft.estadoMicrosoft(),
  });

  const deOneDrive = foto
    ? {}
    : {
        personas: async () => cuantasPersonas(await nube.configNube()),
        deQuienSon: base.onedrive.deQuienSon,
      };

  const capacidad = crearCapacidad({
    ...{ programa: base.programa, trabajos: fila.contestan, plan: fila.planDeLaCompu },
    otraVuelta: () => panel.otraVueltaPronto(),
  });

  const panel = crearElPanel({
    ...base,
    siguen: [calificacion.sigue, () => enLaAuditoria.poner(), () => encabezado()],
    calificarPedidas: calificacion.clave,
    mientras: mientras.clave,
    ligas: ligas.claveDeLasLigas,
    preparaciones: sesiones,
    fila: fila.claves,
    copias: casa.copias.da.claves,
    fuera: crearFuera(deOneDrive),
    rutina: casa.rutina.da.claves,
    capacidad: capacidad.claves,
    despacho: nube,
  });

  const corridas = async () => (await panel.datosVisor())?.corridas ?? [];
  const encabezado = crearEncabezado({ ...base, corridas });
  const enLaAuditoria = crearEnLaAuditoria({
    ...base,
    trabaja: sesiones.trabaja,
    corridas,
    contar: mientras.contar,
  });
  const plantillas = crearPlantillas({
    ...base,
    configNube: nube.configNube,
    alLlegar: enLaAuditoria.hayNuevas,
  });
  nube.alVolverLaConexion(plantillas.revisarPlantillas, 3_000);

  const despacho = crearDespacho({
    ...base,
    configNube: nube.configNube,
    auditorias: () => auditorias.listaAuditorias(),
    seLeyo: base.registro.seLee,
  });

  const equipo = crearEquipo({ ...base, ...nube, trabaja: sesiones.trabaja });

  const auditorias = crearAuditorias({
    ...base,
    siguen: [
      { enVista: nube.ponerReglasEnLaAuditoria },
      sesiones.sigue,
      panel.sigue,
      ...deCadaTema(casa, TEMAS, 'sigueAuditorias'),
      ...(foto ? [] : [despacho.sigue, mientras.sigue]),
    ],
    trabaja: sesiones.trabaja,
    mudanza: revisarMudanza,
  });

  const microsoft = crearMicrosoft({
    ...base,
    abrirConSuPrograma: escritorio.abrirConSuPrograma,
    anunciarAuditorias: despacho.anunciarAuditorias,
    alVer: ligas.revisarLigas,
  });

  const alta = crearAlta({
    ...base,
    auditorias: foto
      ? async () => auditoriasDeEjemplo(auditorias.respuestas).auditorias()
      : auditorias.listaAuditorias,
    abrirAuditoria: auditorias.abrirAuditoria,
    ponerAlDia: sesiones.ponerAlDia,
    alGuardar(guardada) {
      // Para compartir su carpeta, el antivirus pudo quedarse en pausa.
      void compu.revisarPausaAntivirus().catch(() => {});
      return casa.copias.alGuardarAlta(guardada);
    },
    ...deOneDrive,
    ...(foto && { buscarNota: async () => fotoDespacho.nota }),
    ...(!foto && {
      delDespacho: despacho.delDespacho,
      ligas: async carpeta => {
        const { [carpeta]: deQuien } = await base.onedrive.deQuienSon([carpeta]);
        const sincroniza = enOneDrive(carpeta) || Boolean(deQuien);
        return avisoDelAlta(sincroniza, await microsoft.estadoMicrosoft());
      },
      buscarNota: equipo.buscarNota,
      loQueLleva: equipo.loQueLleva,
      alAbrir: () => Promise.all([despacho.anunciarAuditorias(), equipo.alDia()]),
    }),
  });

  const ejemplo = crearEjemplo({ ...base, auditorias, asistentes: sesiones.asistentes });

  const primerosPasos = abrirPrimerosPasos(datos);
  const entrada = crearEntrada({
    primerosPasos,
    cuantas: async () =>
      (await auditorias.listaAuditorias()).auditorias.filter(({ existe }) => existe).length,
    veCopias: nube.veCopias,
    hayLeyes: () => leyes.hayLeyes(),
    hayPrivacidad: async () => Object.keys(await claude.leerPrivacidad()).length > 0,
  });
  const guia = crearGuia({
    ...base,
    primerosPasos,
    nube,
    auditorias: auditorias.listaAuditorias,
    abrirAuditoria: auditorias.abrirAuditoria,
    estadoClaude: () => fila.leerEstadoClaude(),
    privacidad: claude.leerPrivacidad,
    async describirCuenta() {
      const suya = await claude.respuestas.cuentaClaude();
      return 'texto' in suya ? suya.texto : null;
    },
    librosQueFaltan: () => leyes.librosQueFaltan(),
    ponerAlDia: sesiones.ponerAlDia,
  });

  const crearAnotadas = crearPorCrear(base);

  const rutas = crearRutas(base);
  const notas = crearNotas({ ...base, puerta });
  const abrir = notas.leerOAbrir(
    crearAbrirArchivo({
      ...base,
      puerta,
      abrirConSuPrograma: escritorio.abrirConSuPrograma,
    }),
  );

  const leyes = crearLeyes({ ...base, nube, puerta, abrir });

  const enEsta = crearEnEsta({ ...base, alCambiar: panel.otraVueltaPronto });
  const guardar = crearGuardar({ ...base, enEsta });

  const tiempo = crearTiempo({
    ...base,
    puerta,
    papeles: async () => (await panel.datosVisor())?.avance?.papeles ?? [],
    sinUso: escritorio.segundosSinUso,
  });

  const todas: Respuestas<typeof PUENTE> = {
    ...letra.respuestas,
    ...crearGlosario(sistema.recursos),
    ...nube.respuestas,
    ...limites.respuestas,
    ...fila.respuestas,
    ...claude.respuestas,
    ...versionDeClaude.respuestas,
    ...auditorias.respuestas,
    ...calificacion.respuestas,
    ...mientras.respuestas,
    ...alta.respuestas,
    ...despacho.respuestas,
    ...microsoft.respuestas,
    ...ligas.respuestas,
    ...equipo.respuestas,
    ...crearRenombrar({
      ...base,
      ...despacho,
      ...equipo,
      configNube: nube.configNube,
      quien: nube.yoEnElDespacho,
      trabaja: sesiones.trabaja,
    }),
    ...crearFirma({
      ...base,
      configNube: nube.configNube,
      quien: nube.esperarYo,
      cuenta: nube.cuentaParaElReparto,
      auditorias: auditorias.listaAuditorias,
    }),
    ...compu.respuestas,
    ...preparacion.respuestas,
    ...paquetes.respuestas,
    ...crearDisco(base),
    ...base.onedrive.respuestas,
    ...capacidad.respuestas,
    ...ejemplo.respuestas,
    ...entrada.respuestas,
    ...guia.respuestas,
    ...leyes.respuestas,
    ...panel.respuestas,
    ...crearAbrirPapeles({
      ...base,
      alAbrirCopia: tiempo.seAbrioSuCopia,
      puerta,
      abrir,
      abrirDireccion: escritorio.abrirConSuPrograma,
    }),
    ...crearRevision({
      ...base,
      puerta,
      abrir,
      cuenta: nube.cuentaParaElReparto,
      alCambiar: panel.otraVueltaPronto,
      anotarTiempo: tiempo.anotar,
      normal: join(datos, 'revision_normal.json'),
    }),
    ...crearPendientes({ ...base, enEsta, cuenta: nube.cuentaParaElReparto }),
    ...crearMejoras({ ...base, enEsta, puerta }),
    ...crearVisitas({ ...base, alCambiar: panel.otraVueltaPronto }),
    ...crearFechas(guardar, panel.datosVisor),
    ...crearCliente({ enEsta, guardar, visor: panel.datosVisor }),
    ...crearCorrecciones({ enEsta, guardar, visor: panel.datosVisor }),
    ...crearRespuestas({ ...base, enEsta, medida: leerRespuestas }),
    ...crearAlEquipo(enEsta),
    ...crearTarjetas({
      ...base,
      puerta,
      enEsta,
      abrir,
      abrirDireccion: escritorio.abrirConSuPrograma,
    }),
    ...contestarNotas({
      ...base,
      novedades: leyes.textoNovedades,
      notas,
      puerta,
      guardar,
      abrir,
      abrirDireccion: escritorio.abrirConSuPrograma,
    }),
    ...crearTutor({ ...base, yo: nube.yoEnElDespacho }).respuestas,
    ...sesiones.respuestas,
    ...junto(casa, TEMAS, 'respuestas'),
    ...crearPortapapeles(escritorio.portapapeles),
    ...crearAyuda(escritorio.abrirConSuPrograma),
  };
  const respuestas = queCumplen(todas, guia.pasoHecho);
  /** Lo que se contesta en su lugar mientras la aplicación se fotografía. */
  const ejemplos: Partial<typeof respuestas> = {
    ...nubeDeEjemplo,
    ...notasDeEjemplo(datos, notas),
    ...calificacionDeEjemplo,
    ...despachoDeEjemplo,
    ...guiaDeEjemplo,
    ...leyesDeEjemplo(datos),
    ...ligasDeEjemplo,
    ...filaDeEjemplo,
    ...claudeDeEjemplo,
    ...revisionDeEjemplo,
    ...tutorDeEjemplo(base.programa),
    ...mejorasDeEjemplo,
    ...capacidadDeEjemplo,
    ...ayudaDeEjemplo,
    ...copiaDeEjemplo,
    ...compuDeEjemplo,
    ...linuxDeEjemplo,
    ...paquetesDeEjemplo,
    ...discoDeEjemplo,
    ...sesionesDeEjemplo,
    ...junto(casa, TEMAS, 'ejemplo'),
    ...aclaracionesDeEjemplo,
    ...panelDeEjemplo,
    ...auditoriasDeEjemplo(auditorias.respuestas),
  };

  return {
    /** Lo que dan los de la lista, de una clase. */
    dan: <Clase extends keyof Da>(clase: Clase) => deCadaTema(casa, TEMAS, clase),
    compu,
    paquetes,
    claude,
    versiones,
    versionDeClaude,
    leyes,
    letra,
    nube,
    limites,
    fila,
    sesiones,
    auditorias,
    despacho,
    equipo: {
      ...equipo,
      /** Con una carpeta recién creada, lo que esperaba por ella se comparte de una vez. */
      carpetasAnotadas: async () => (await crearAnotadas()) > 0 && equipo.alDia(),
    },
    onedrive: base.onedrive,
    plantillas: { ...plantillas, ...crearCompartir(base) },
    mientras,
    panel,
    rutas,
    tiempo,
    respuestas,
    ejemplos,
  };
}
