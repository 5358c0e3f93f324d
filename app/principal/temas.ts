// Los temas de la aplicación: qué necesita cada uno de los demás y qué le contesta a la página.
import { join } from 'node:path';
import { avisoDelAlta } from '../comun/ligas/aviso.ts';
import type { Respuestas } from '../comun/puente/tabla.ts';
import { PUENTE } from '../comun/puente.ts';
import { crearAlEquipo } from './al_equipo/crear.ts';
import { crearAlta } from './auditorias/alta.ts';
import { crearDespacho } from './auditorias/despacho.ts';
import { ejemplo as despachoDeEjemplo, foto as fotoDespacho } from './auditorias/ejemplo.ts';
import { crearEnEsta } from './auditorias/en_esta.ts';
import { enOneDrive } from './auditorias/en_onedrive.ts';
import { crearEquipo } from './auditorias/equipo.ts';
import { crearFirma } from './auditorias/firma.ts';
import { crearFuera } from './auditorias/fuera.ts';
import { revisarMudanza } from './auditorias/mudanza.ts';
import { crearPorCrear } from './auditorias/notas_por_crear.ts';
import { crearRenombrar } from './auditorias/renombrar.ts';
import type { Base } from './base.ts';
import { crearCalificacion } from './calificacion/crear.ts';
import { ejemplo as calificacionDeEjemplo } from './calificacion/ejemplo.ts';
import { crearCapacidad } from './capacidad/crear.ts';
import { ejemplo as capacidadDeEjemplo } from './capacidad/ejemplo.ts';
import { puerta } from './carpetas/puerta.ts';
import { ejemplo as copiaDeEjemplo } from './chat/ejemplo.ts';
import { crearPortapapeles } from './chat/portapapeles.ts';
import { crearClaude } from './claude/crear.ts';
import { ejemplo as claudeDeEjemplo } from './claude/ejemplo.ts';
import { crearVersionDeClaude } from './claude/version/crear.ts';
import { crearCliente } from './cliente/crear.ts';
import { crearCompu } from './compu/crear.ts';
import { ejemplo as compuDeEjemplo } from './compu/ejemplo.ts';
import type { ComoSalir } from './compu/mover.ts';
import { crearCopias } from './copias/crear.ts';
import { ejemplo as copiasDeEjemplo } from './copias/ejemplo.ts';
import { crearCorrecciones } from './correcciones/crear.ts';
import { crearDisco } from './disco/crear.ts';
import { ejemplo as discoDeEjemplo } from './disco/ejemplo.ts';
import { crearEjemplo } from './ejemplo/crear.ts';
import { crearEntrada } from './entrada/crear.ts';
import { abrirPrimerosPasos } from './entrada/primeros_pasos.ts';
import { crearFechas } from './fechas/crear.ts';
import { crearGuardar } from './fechas/guardar.ts';
import { crearCarpetaFila } from './fila/carpeta.ts';
import { crearFila } from './fila/crear.ts';
import { ejemplo as filaDeEjemplo } from './fila/ejemplo.ts';
import { crearLimites } from './fila/limites.ts';
import { crearGuia } from './guia/crear.ts';
import { ejemplo as guiaDeEjemplo } from './guia/ejemplo.ts';
import { queCumplen } from './guia/tuyo.ts';
import { crearLeyes } from './leyes/crear.ts';
import { ejemplo as leyesDeEjemplo } from './leyes/ejemplo.ts';
import { ejemplo as ligasDeEjemplo } from './ligas/ejemplo.ts';
import { crearMicrosoft } from './ligas/microsoft.ts';
import { crearLigas } from './ligas/panel.ts';
import { crearPreparacion } from './linux/preparar/crear.ts';
import { ejemplo as linuxDeEjemplo } from './linux/preparar/ejemplo.ts';
import { crearGlosario } from './marco/glosario.ts';
import { crearLetra } from './marco/letra.ts';
import { crearMejoras } from './mejoras/crear.ts';
import { ejemplo as mejorasDeEjemplo } from './mejoras/ejemplo.ts';
import { crearMientras } from './mientras/crear.ts';
import { contestarNotas, crearNotas } from './notas/crear.ts';
import { ejemplo as notasDeEjemplo } from './notas/ejemplo.ts';
import { cuantasPersonas } from './nube/cuenta.ts';
import { ejemplo as nubeDeEjemplo, nubeDeFoto } from './nube/ejemplo.ts';
import { crearNube } from './nube/nube.ts';
import { crearAuditorias } from './nucleo/auditorias.ts';
import { ejemplo as auditoriasDeEjemplo } from './nucleo/ejemplo.ts';
import { avisar } from './nucleo/estado.ts';
import { crearElPanel } from './panel/crear.ts';
import { ejemplo as panelDeEjemplo } from './panel/ejemplo.ts';
import { crearAbrirPapeles } from './papeles/abrir.ts';
import { crearPaquetes } from './paquetes/crear.ts';
import { ejemplo as paquetesDeEjemplo } from './paquetes/ejemplo.ts';
import { crearPendientes } from './pendientes/crear.ts';
import { pendientesParaPlaticar } from './pendientes/platica.ts';
import { crearCompartir } from './plantillas/compartir.ts';
import { crearPlantillas } from './plantillas/crear.ts';
import { crearEnLaAuditoria } from './plantillas/en_la_auditoria.ts';
import { crearRespuestas, medirRespuestas } from './respuestas/crear.ts';
import { crearRevision } from './revision/crear.ts';
import { ejemplo as revisionDeEjemplo } from './revision/ejemplo.ts';
import { crearTiempo } from './revision/tiempo.ts';
import { crearAbrirArchivo } from './rutas/abrir.ts';
import { crearRutas } from './rutas/crear.ts';
import { crearRutina } from './rutina/crear.ts';
import { ejemplo as rutinaDeEjemplo } from './rutina/ejemplo.ts';
import { crearReparto } from './rutina/reparto.ts';
import { crearSat } from './sat/crear.ts';
import { ejemplo as satDeEjemplo } from './sat/ejemplo.ts';
import { correccionParaPlatica } from './sesiones/aclaraciones/correccion.ts';
import { aclaracionesDeEjemplo, ejemplo as sesionesDeEjemplo } from './sesiones/ejemplo.ts';
import { encenderSesiones } from './sesiones/encender.ts';
import { estado as estadoDeClaude, uso } from './sesiones/programa/claude.ts';
import { crearTarjetas, tarjetasDelChat } from './tarjetas/crear.ts';
import { crearEncabezado } from './tarjetas/encabezado.ts';
import { crearTutor } from './tutor/crear.ts';
import { ejemplo as tutorDeEjemplo } from './tutor/ejemplo.ts';
import { crearActualizacion } from './version/actualizacion.ts';
import { crearAyuda } from './version/ayuda.ts';
import { ejemplo as ayudaDeEjemplo } from './version/ejemplo.ts';
import { crearVersiones } from './version/versiones.ts';
import { crearVisitas } from './visitas/crear.ts';

export type Temas = ReturnType<typeof crearTemas>;

/** `salida`: cómo se cierra la aplicación para abrirse desde otro lugar. */
export function crearTemas(base: Base, salida: ComoSalir) {
  const { foto, datos, estado, escritorio, sistema } = base;
  const { VAREMO_FOTO_LETRA, VAREMO_FOTO_TEXTO } = sistema.entorno;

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

  const rutina = crearRutina({
    ...base,
    leerLimites: limites.leerLimites,
    limitesAhora: limites.limitesAhora,
    trabaja: sesiones.trabaja,
    copiaInicialDe: trabajo => copias.copiaInicialDe(trabajo),
    ...crearReparto(base.programa),
  });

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
    copiaInicialDe: trabajo => copias.copiaInicialDe(trabajo),
    deOtros: {
      rutina: rutina.leer,
      listaParaClientes: suya => claude.listaParaClientes(suya),
      cambiaDeCuenta: () => claude.cambiaDeCuenta(),
    },
    pasos: [calificacion.paso, rutina.revisarMedida, leerRespuestas.revisar],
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

  const copias = crearCopias({
    ...base,
    ...rutina.paraCopias,
    abrirAuditoria: trabajo => auditorias.abrirAuditoria(trabajo),
    trabaja: sesiones.trabaja,
    ponerAlDia: sesiones.ponerAlDia,
    otraVuelta: () => panel.otraVueltaPronto(),
    hayNube: async () => (await nube.configNube()) !== null,
  });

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
    copias: copias.claves,
    fuera: crearFuera(deOneDrive),
    rutina: rutina.claves,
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
      copias.sigue,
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
      return copias.alGuardarAlta(guardada);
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

  const sat = crearSat({ ...base, puerta });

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

  const deCadaTema: Respuestas<typeof PUENTE> = {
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
    ...copias.respuestas,
    ...base.onedrive.respuestas,
    ...rutina.respuestas,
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
    ...sat.respuestas,
    ...sesiones.respuestas,
    ...crearPortapapeles(escritorio.portapapeles),
    ...crearAyuda(escritorio.abrirConSuPrograma),
  };
  const respuestas = queCumplen(deCadaTema, guia.pasoHecho);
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
    ...rutinaDeEjemplo,
    ...capacidadDeEjemplo,
    ...ayudaDeEjemplo,
    ...copiaDeEjemplo,
    ...compuDeEjemplo,
    ...linuxDeEjemplo,
    ...paquetesDeEjemplo,
    ...discoDeEjemplo,
    ...satDeEjemplo,
    ...copiasDeEjemplo,
    ...sesionesDeEjemplo,
    ...aclaracionesDeEjemplo,
    ...panelDeEjemplo,
    ...auditoriasDeEjemplo(auditorias.respuestas),
  };

  return {
    compu,
    paquetes,
    claude,
    versiones,
    versionDeClaude,
    copias,
    leyes,
    letra,
    nube,
    rutina,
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
    sat,
    tiempo,
    respuestas,
    ejemplos,
  };
}
