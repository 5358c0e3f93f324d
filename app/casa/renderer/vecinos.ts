// Qué toma cada tema de la página de los demás. Lo que todavía no existe se escribe en null; si algo se
// olvida, no compila.

import { ponerVecinosDeLaAgenda } from '../../agenda/agenda/renderer/abrir.ts';
import { entrarALaAgenda } from '../../agenda/agenda/renderer/agenda.ts';
import { pintarSeguir } from '../../agenda/fechas/renderer/cerrado.ts';
import { ponerVecinosDelCalendario } from '../../agenda/fechas/renderer/vecinos.ts';
import { ponerVecinosDeMientras } from '../../agenda/mientras/renderer/vecinos.ts';
import { entrarALaSemana } from '../../agenda/semana/renderer/semana.ts';
import { ponerEsperas } from '../../agenda/teespera/renderer/teespera.ts';
import { irAFijar } from '../../agenda/visitas/renderer/a_distancia.ts';
import { destapar } from '../../asistente/chat/renderer/columna/columna.ts';
import { paraDecirDespues } from '../../asistente/chat/renderer/mensajes/despues.ts';
import { listaPlegada } from '../../asistente/chat/renderer/texto/cortos.ts';
import { ponerVecinosDelChat } from '../../asistente/chat/renderer/vecinos.ts';
import { notaDeLaCopia } from '../../auditorias/copias/renderer/nota.ts';
import { globoConCopia } from '../../auditorias/copias/renderer/pedidos.ts';
import { tarjetaPermiso } from '../../auditorias/copias/renderer/permisos.ts';
import { preparar, prepararSinVerla } from '../../auditorias/copias/renderer/preparar.ts';
import { ponerVecinosDeLasCopias } from '../../auditorias/copias/renderer/vecinos.ts';
import { SALUDO } from '../../auditorias/ejemplo/comun/textos.ts';
import { amigable } from '../../auditorias/lista/comun/lugares.ts';
import { ponerVecinosDelAlta } from '../../auditorias/lista/renderer/alta/vecinos.ts';
import {
  alAbrirAlta,
  traerDecisiones,
} from '../../auditorias/lista/renderer/despacho/en_el_alta.ts';
import {
  anoQueSigue,
  seguirConSuAno,
} from '../../auditorias/lista/renderer/despacho/trabajarla.ts';
import { dejarUnion, pintarUnion, unirme } from '../../auditorias/lista/renderer/despacho/union.ts';
import { auditoriasParaBuscar } from '../../auditorias/lista/renderer/iniciar.ts';
import { alListarAuditorias, enCualAno } from '../../auditorias/lista/renderer/lista.ts';
import { mudar } from '../../auditorias/lista/renderer/mudanza.ts';
import { bloqueCalidad } from '../../calidad/despacho/renderer/parte.ts';
import { bloqueExpediente } from '../../calidad/expediente/renderer/parte.ts';
import { bloqueFrases } from '../../calidad/reglas/renderer/frases.ts';
import { bloqueReglas } from '../../calidad/reglas/renderer/parte.ts';
import {
  aceptarResponsables,
  bloqueResponsables,
  parteResponsables,
} from '../../calidad/responsables/renderer/parte.ts';
import { ponerDondeBuscar } from '../../cimientos/buscar/renderer/fuentes.ts';
import { palabrasParaBuscar } from '../../cimientos/glosario/renderer/hoja.ts';
import { sinInternet } from '../../cimientos/marco/renderer/red.ts';
import { ponerADistancia } from '../../cimientos/panel/renderer/a_distancia.ts';
import { soloVer } from '../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, noLeToca } from '../../cimientos/panel/renderer/en_equipo.ts';
import { pintarLoQueLlego, visor } from '../../cimientos/panel/renderer/visor.ts';
import { ponerVecinos } from '../../cimientos/piezas/renderer/vecinos.ts';
import { comoTrabajo } from '../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../cimientos/puente/renderer/puente.ts';
import { seSabeSinCuenta } from '../../compu/claude/renderer/conexion.ts';
import {
  botonEntrarDeNuevo,
  conComoSeConecta,
  pedirLoQueFalte,
} from '../../compu/claude/renderer/falta.ts';
import { bloqueCuentaClaude } from '../../compu/claude/renderer/parte.ts';
import { ponerVecinosDeConexion } from '../../compu/claude/renderer/vecinos.ts';
import { bloqueDisco } from '../../compu/disco/renderer/iniciar.ts';
import { entrar, paraLaConexion } from '../../compu/entrada/renderer/entrar.ts';
import { ponerVecinosDeLaEntrada } from '../../compu/entrada/renderer/vecinos.ts';
import { antivirusQueRevisa } from '../../compu/faltas/renderer/iniciar.ts';
import { ponerVecinosDeCompu } from '../../compu/faltas/renderer/vecinos.ts';
import { bloqueDeLosPasos } from '../../compu/guia/renderer/tuyo.ts';
import { paraLaCompu, paraLaEntrada } from '../../compu/linux/renderer/iniciar.ts';
import { ponerVecinosDeLinux } from '../../compu/linux/renderer/vecinos.ts';
import { bloqueAccesos } from '../../despacho/accesos/renderer/parte.ts';
import { verQuienAbrio } from '../../despacho/accesos/renderer/seccion.ts';
import { bloqueCapacitacion } from '../../despacho/capacitacion/renderer/parte.ts';
import { pedirInvitacion } from '../../despacho/cuenta/renderer/chat.ts';
import {
  atenderDeLaCuenta,
  irALaCalidadDelDespacho,
  revisarEsperaCuenta,
  yaConfirmoSuIndependencia,
} from '../../despacho/cuenta/renderer/espera.ts';
import { leerRenglon } from '../../despacho/cuenta/renderer/hoja.ts';
import { ponerPartes } from '../../despacho/cuenta/renderer/partes.ts';
import { bloqueAyuda, miPapel } from '../../despacho/cuenta/renderer/propias.ts';
import { bloqueQuienLleva } from '../../despacho/encargados/renderer/parte.ts';
import { bloqueQuienVe } from '../../despacho/equipos/renderer/parte.ts';
import { bloquePersonas } from '../../despacho/gente/renderer/parte.ts';
import { ponerVecinosDeLaGente } from '../../despacho/gente/renderer/vecinos.ts';
import { bloqueHonorarios } from '../../despacho/honorarios/renderer/parte.ts';
import { bloqueConectar } from '../../despacho/invitacion/renderer/parte.ts';
import { bloqueTiempo } from '../../despacho/tiempo/renderer/parte.ts';
import { celularActivo } from '../../distancia/celular/renderer/mio.ts';
import { bloqueCelular } from '../../distancia/celular/renderer/parte.ts';
import {
  abrirDesdeOtraLista,
  abrirLaCopiaDe,
  copiasParaBuscar,
  vueltaDelDespachoQuieto,
} from '../../distancia/copias/renderer/abrir.ts';
import { accionSocio } from '../../distancia/copias/renderer/lo_tuyo.ts';
import { entrarSiSoloHayCopias } from '../../distancia/copias/renderer/quien_lo_ve.ts';
import { ponerVecinosDelDespacho } from '../../distancia/copias/renderer/vecinos.ts';
import {
  faltaQueLoApruebe,
  vezDeLasDecisiones,
  yaLoDecidio,
} from '../../distancia/decisiones/renderer/mias.ts';
import { decidirDeSuPlatica } from '../../distancia/decisiones/renderer/platica.ts';
import { decidirEnLaCopia, yaDecidio } from '../../distancia/decisiones/renderer/vecinos.ts';
import { loQueNoQuedo } from '../../distancia/decisiones/renderer/ver_otra_vez.ts';
import { bloqueCopia } from '../../distancia/interruptores/renderer/parte.ts';
import { enLaCopia } from '../../distancia/mirar/renderer/papel.ts';
import {
  esperaEnLaCopia,
  losDeAsi,
  losQuePlatica,
  mandarQuienFirma,
} from '../../distancia/mirar/renderer/quien_firma.ts';
import { abrirHojaDetenidos, queDetuvoElFiltro } from '../../dudas/al_equipo/renderer/detenidos.ts';
import { irALoDelCliente } from '../../dudas/cliente/renderer/aviso.ts';
import { irADecidir } from '../../dudas/correcciones/renderer/seccion.ts';
import { leerNota } from '../../dudas/notas/renderer/hoja.ts';
import { irALosQueEsperan } from '../../dudas/pendientes/renderer/contestar.ts';
import { abrirDeOtraCompu, pendientesParaBuscar } from '../../dudas/pendientes/renderer/hoja.ts';
import { losQueDecide } from '../../dudas/pendientes/renderer/responder.ts';
import { ponerVecinosDeLasPlaticas } from '../../dudas/platicas/renderer/vecinos.ts';
import { irALaPrimera, paraElChat } from '../../dudas/tarjetas/renderer/chat.ts';
import { tarjetas } from '../../equipo/entre_compus/comun/avisos.ts';
import { cuantosMeTocan } from '../../equipo/entre_compus/renderer/papeles.ts';
import { loDeLasOtras } from '../../equipo/entre_compus/renderer/responder.ts';
import { irADeEquipo } from '../../equipo/entre_compus/renderer/seccion.ts';
import { ponerVecinosDelEquipo } from '../../equipo/entre_compus/renderer/vecinos.ts';
import { irALosMios, loQueLeToca } from '../../equipo/reparto/renderer/avisos.ts';
import { abrirEquipoEn } from '../../equipo/reparto/renderer/hoja.ts';
import { EL_REPARTO } from '../../equipo/reparto/renderer/reparto.ts';
import { ponerVecinosDeLaCapacidad } from '../../fila/capacidad/renderer/parte.ts';
import { loQueLleva, pausarSiSeDetuvo } from '../../fila/preparacion/renderer/preparacion.ts';
import { abrirDespierta } from '../../fila/turnos/renderer/despierta.ts';
import { loQueQueda } from '../../fila/turnos/renderer/limites.ts';
import { bloquePlanClaude } from '../../fila/turnos/renderer/plan.ts';
import { esperaAntesDeFirmar, irAAntesDeFirmar } from '../../firma/antes/renderer/espera.ts';
import { hacerLoQueSigue, loQueSigue } from '../../firma/antes/renderer/sigue.ts';
import {
  esperaDeLaCalidad,
  irALaCalidad,
  revisaLaCalidad,
} from '../../firma/calidad/renderer/espera.ts';
import { librosQueFaltan } from '../../fuentes/leyes/renderer/actuales.ts';
import { botonNorma } from '../../fuentes/leyes/renderer/citas.ts';
import { subirLibros } from '../../fuentes/leyes/renderer/hoja.ts';
import { faltanLeyes, pintarOpcionesLeyes } from '../../fuentes/leyes/renderer/vista.ts';
import { bloqueOneDrive } from '../../fuentes/ligas/renderer/cuenta.ts';
import { conectarEnElAlta, conectarMientras } from '../../fuentes/ligas/renderer/iniciar.ts';
import { papelesParaBuscar } from '../../papeles/lista/renderer/buscar.ts';
import { anotarLugarRubro, olvidarRubros } from '../../papeles/lista/renderer/rubros.ts';
import { ponerVecinosDeLosPapeles } from '../../papeles/lista/renderer/vecinos.ts';
import { verPorRevisar } from '../../papeles/revision/renderer/hoja.ts';
import { bloqueNoche } from '../../soporte/actualizar/renderer/noche.ts';
import { abrirDiagnostico } from '../../soporte/diagnostico/renderer/hoja.ts';
import { verFallaMandada } from '../../soporte/fallas/renderer/tarjeta.ts';
import { ponerVecinosDelRespaldo } from '../../soporte/respaldos/renderer/vecinos.ts';

export function presentarVecinos(): void {
  ponerVecinos({
    quedaDelLimite: loQueQueda,
    porUso: () => visor?.tablero?.porUso === true,
    sinInternet,
    auxiliar: () => auxiliarEnEquipo() || revisaLaCalidad(),
    copiaCliente: () => visor?.copiaCliente === true,
    deEjemplo: () => Boolean(visor?.ejemplo),
    razonDe: suyo => conComoSeConecta(globoConCopia(suyo)),
    amigable,
    listaPlegada,
    leerNota,
    botonNorma: (norma, rotulo) => botonNorma(norma, undefined, rotulo),
    librosQueFaltan,
    destapar,
    anotarLugarRubro,
    pintarLoQueLlego,
    olvidarAuditoria: olvidarRubros,
    paraDecirDespues,
  });

  ponerVecinosDelChat({
    ...paraElChat,
    loImpide: () => pedirInvitacion() || pedirLoQueFalte(),
    sinCuenta: seSabeSinCuenta,
    pidioCuenta: pedirLoQueFalte,
    botonDeLaCuenta: botonEntrarDeNuevo,
    seMudo: mudar,
    sinAuditorias: entrarSiSoloHayCopias,
    enCualAno,
    saludoDeEjemplo: () => SALUDO,
    notaDeLaCopia,
    abrirDespierta,
    loQueLleva,
    alDetener: pausarSiSeDetuvo,
    noLeToca: clave => (clave === 'visitas' ? (noLeToca('visitas')?.estado ?? null) : null),
  });

  ponerADistancia({ decidir: decidirEnLaCopia, yaDecidio, vez: vezDeLasDecisiones });
  ponerVecinosDeLaCapacidad({ abrirEquipoEn });
  ponerVecinosDelEquipo({
    abrirPendiente: abrirDeOtraCompu,
    async irADecidirEn(compu) {
      if (await abrirLaCopiaDe(compu)) irADecidir();
    },
  });
  ponerVecinosDeLasPlaticas({ decidir: decidirDeSuPlatica, conCelular: () => celularActivo });
  ponerVecinosDeLosPapeles({ enLaCopia, revisaLaCalidad, yaLoDecidio });
  ponerEsperas({
    deLaCopia: esperaEnLaCopia,
    faltaQueLoApruebe,
    decidir: irADecidir,
    deLaFirma: () => [...esperaDeLaCalidad(), ...esperaAntesDeFirmar()],
    loQueSigue,
    sigue: hacerLoQueSigue,
    revisaLaCalidad,
    calidad: irALaCalidad,
    equipoCalidad: irALaCalidad,
    planeacion: irALaCalidad,
    firmar: irAAntesDeFirmar,
    deSuEquipo: () => [...loQueLeToca(), ...tarjetas(loDeLasOtras())],
    tocan: irALosMios,
    pendientesQueLeTocan: losQueDecide,
    papelesEnOtras: cuantosMeTocan,
    pasada: irADeEquipo,
    deEquipo: irADeEquipo,
    contestar: irALaPrimera,
    correo: irALoDelCliente,
    pendientes() {
      const conAsi = soloVer ? losDeAsi() : undefined;
      if (conAsi?.length === 0) irAFijar();
      else irALosQueEsperan(conAsi);
    },
    platicar: () => irALosQueEsperan(losQuePlatica()),
    otraCompu: atenderDeLaCuenta,
    relevo: atenderDeLaCuenta,
    invitacion: atenderDeLaCuenta,
    lugarDe: atenderDeLaCuenta,
    socioFirma: (espera, boton) =>
      espera.copia ? mandarQuienFirma(espera, boton) : atenderDeLaCuenta(espera, boton),
    responsable: atenderDeLaCuenta,
    sinResponsable: atenderDeLaCuenta,
    independencia: atenderDeLaCuenta,
    inspeccion: atenderDeLaCuenta,
    amenaza: atenderDeLaCuenta,
    evaluacionCalidad: atenderDeLaCuenta,
    lugar: atenderDeLaCuenta,
    porBorrar: verQuienAbrio,
    queDetuvoElFiltro,
    detenidos: abrirHojaDetenidos,
  });

  ponerVecinosDelCalendario({
    alConfirmarIndependencia() {
      yaConfirmoSuIndependencia();
      return leerRenglon();
    },
    decidirAmenazas: () => irALaCalidadDelDespacho('amenazas'),
    anoQueSigue,
    seguirConSuAno,
  });
  alListarAuditorias(pintarSeguir);

  ponerDondeBuscar({
    auditorias: async () => [...(await auditoriasParaBuscar()), ...copiasParaBuscar()],
    papeles: papelesParaBuscar,
    pendientes: pendientesParaBuscar,
    glosario: palabrasParaBuscar,
  });

  ponerVecinosDeMientras({
    verFalla: clave => verFallaMandada({ clave, origen: 'asistente', sub: 'Una falla de Varemo' }),
    loQueNoQuedo,
  });

  ponerVecinosDelAlta({
    // La que acaba de crear el programa de altas.
    alGuardar: ({ trabajo, ejercicio, cliente, equipo, legajo }, seVe) => {
      const suya = { trabajo: comoTrabajo(trabajo!, ejercicio), cliente, equipo, legajo };
      void (seVe ? preparar(suya) : prepararSinVerla(suya));
      // Quién la firma, por ejemplo.
      void revisarEsperaCuenta();
    },
    alAbrir: alAbrirAlta,
    pintarUnion,
    dejarUnion,
    unirme,
    permiso: tarjetaPermiso,
    conectar: conectarEnElAlta,
    // Se queda en la lista: se puede volver a ella otro día.
    alSalirMudando: () => varemo.soltarAuditoria(),
  });
  ponerVecinosDeLasCopias({ traerDecisiones, conectarOneDrive: conectarMientras });

  ponerVecinosDeLaEntrada({
    ...paraLaEntrada,
    faltanLeyes,
    pintarLeyes: async () => pintarOpcionesLeyes(),
    subirLibros,
    verPorRevisar,
    mandarDiagnostico: falla => abrirDiagnostico('comentario', falla),
    irALoDelSocio: accionSocio,
    abrirElReparto: () => abrirEquipoEn(EL_REPARTO),
    irALosPendientes: () => irALosQueEsperan(),
    esperanEnOtras() {
      const { meEsperan, mePasaron } = loDeLasOtras();
      return meEsperan + mePasaron > 0;
    },
  });
  ponerVecinosDeConexion({
    ...paraLaConexion,
    mandarDiagnostico: falla => abrirDiagnostico('instalar', falla),
    antivirusQueRevisa,
    // Un antivirus que haya pausado para entrar no se queda así.
    alEntrar: () => varemo.pasoConAntivirus(),
  });
  ponerVecinosDeCompu({ ...paraLaCompu, entrar, bajarPaquetes: () => varemo.revisarPaquetes() });
  ponerVecinosDelDespacho({
    irALinux: paraLaCompu.irALinux,
    refrescarAgenda: forzar => Promise.all([entrarALaSemana(forzar), entrarALaAgenda(forzar)]),
    mandarDiagnostico: falla => abrirDiagnostico('copias', falla),
  });
  ponerVecinosDeLaAgenda({ abrir: abrirDesdeOtraLista });
  ponerVecinosDelRespaldo({
    mandarDiagnostico: falla => abrirDiagnostico('respaldo', falla),
  });
  ponerVecinosDeLinux({
    entrar,
    traerCopias: vueltaDelDespachoQuieto,
    mandarDiagnostico: falla => abrirDiagnostico('preparar', falla),
  });

  ponerVecinosDeLaGente({ responsables: () => bloqueResponsables() });
  ponerPartes({
    claude: bloqueCuentaClaude,
    plan: bloquePlanClaude,
    onedrive: bloqueOneDrive,
    disco: bloqueDisco,
    yo: miPapel,
    pasos: bloqueDeLosPasos,
    quienLleva: bloqueQuienLleva,
    quienVe: bloqueQuienVe,
    accesos: bloqueAccesos,
    personas: bloquePersonas,
    tiempo: bloqueTiempo,
    honorarios: bloqueHonorarios,
    capacitacion: bloqueCapacitacion,
    calidad: bloqueCalidad,
    conectar: bloqueConectar,
    ayuda: bloqueAyuda,
    copia: bloqueCopia,
    celular: bloqueCelular,
    noche: bloqueNoche,
    expediente: bloqueExpediente,
    reglas: bloqueReglas,
    frases: bloqueFrases,
    responsables: parteResponsables,
    porAceptar: aceptarResponsables,
  });
}
