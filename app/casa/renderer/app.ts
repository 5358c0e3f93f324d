// La página, de arriba abajo: qué se enciende y en qué orden. Aquí sólo se ponen oyentes y lo que se ve
// en el primer cuadro; lo que una hoja necesita se prepara cuando se abre.
import './globales.ts';
import { iniciarAgenda } from '../../agenda/agenda/renderer/agenda.ts';
import { iniciarAhora } from '../../agenda/ahora/renderer/tarjeta.ts';
import { iniciarFechas } from '../../agenda/fechas/renderer/calendario.ts';
import { iniciarMientras } from '../../agenda/mientras/renderer/tarjeta.ts';
import { iniciarSemana } from '../../agenda/semana/renderer/semana.ts';
import { iniciarVisitas } from '../../agenda/visitas/renderer/seccion.ts';
import { iniciarChat } from '../../asistente/chat/renderer/iniciar.ts';
import { iniciarCopias } from '../../auditorias/copias/renderer/iniciar.ts';
import { iniciarEjemplo } from '../../auditorias/ejemplo/renderer/ofertas.ts';
import { iniciarCabeza } from '../../auditorias/lista/renderer/cabeza.ts';
import { iniciarAuditorias } from '../../auditorias/lista/renderer/iniciar.ts';
import { iniciarBuscar } from '../../cimientos/buscar/renderer/hoja.ts';
import { iniciarGlosario } from '../../cimientos/glosario/renderer/hoja.ts';
import { iniciarApariencia } from '../../cimientos/marco/renderer/apariencia.ts';
import { alPintarCielo } from '../../cimientos/marco/renderer/cielo.ts';
import { iniciarErrores } from '../../cimientos/marco/renderer/errores.ts';
import { iniciarLateral } from '../../cimientos/marco/renderer/lateral.ts';
import { iniciarLetra } from '../../cimientos/marco/renderer/letra.ts';
import { iniciarRed } from '../../cimientos/marco/renderer/red.ts';
import { iniciarAqui } from '../../cimientos/panel/renderer/aqui.ts';
import { enUnaAuditoria, iniciarVisor } from '../../cimientos/panel/renderer/visor.ts';
import * as Hojas from '../../cimientos/piezas/renderer/hojas/pila.ts';
import { poner } from '../../cimientos/piezas/renderer/iconos/iconos.ts';
import { iniciarPiezas } from '../../cimientos/piezas/renderer/iniciar.ts';
import * as Pegados from '../../cimientos/piezas/renderer/largas/pegados.ts';
import { cortarParrafos } from '../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import * as EsperaViva from '../../cimientos/piezas/renderer/senales/esperas.ts';
import { iniciarTextos } from '../../cimientos/texto/renderer/iniciar.ts';
import { iniciarClaude } from '../../compu/claude/renderer/iniciar.ts';
import { iniciarDisco } from '../../compu/disco/renderer/iniciar.ts';
import { iniciarEntrada } from '../../compu/entrada/renderer/entrar.ts';
import { iniciarCompu } from '../../compu/faltas/renderer/iniciar.ts';
import { iniciarGuia } from '../../compu/guia/renderer/vista.ts';
import { iniciarLinux } from '../../compu/linux/renderer/iniciar.ts';
import { iniciarPaquetes } from '../../compu/paquetes/renderer/iniciar.ts';
import { iniciarAccesos } from '../../despacho/accesos/renderer/seccion.ts';
import { iniciarEsperaCuenta } from '../../despacho/cuenta/renderer/espera.ts';
import { iniciarCuenta } from '../../despacho/cuenta/renderer/hoja.ts';
import { iniciarCelular } from '../../distancia/celular/renderer/mio.ts';
import { iniciarToma } from '../../distancia/conteos/renderer/seccion.ts';
import { iniciarDespacho } from '../../distancia/copias/renderer/abrir.ts';
import { iniciarQuienLoVe } from '../../distancia/copias/renderer/quien_lo_ve.ts';
import { iniciarADistancia } from '../../distancia/decisiones/renderer/iniciar.ts';
import { iniciarMirar } from '../../distancia/mirar/renderer/iniciar.ts';
import { iniciarDetenidos } from '../../dudas/al_equipo/renderer/detenidos.ts';
import { iniciarAlEquipo } from '../../dudas/al_equipo/renderer/seccion.ts';
import { iniciarLiga } from '../../dudas/cliente/renderer/liga.ts';
import { iniciarCliente } from '../../dudas/cliente/renderer/seccion.ts';
import { iniciarAvisosDelAsistente } from '../../dudas/correcciones/renderer/avisos.ts';
import { iniciarCorrecciones } from '../../dudas/correcciones/renderer/seccion.ts';
import { iniciarNotas, ponerFlechaNota } from '../../dudas/notas/renderer/hoja.ts';
import { iniciarDelPrograma } from '../../dudas/pendientes/renderer/del_programa.ts';
import { iniciarPendientes } from '../../dudas/pendientes/renderer/seccion.ts';
import { iniciarPlaticas } from '../../dudas/platicas/renderer/hoja.ts';
import { iniciarTarjetas } from '../../dudas/tarjetas/renderer/chat.ts';
import { iniciarContraEquipo } from '../../equipo/comparacion/renderer/seccion.ts';
import { iniciarDeEquipo } from '../../equipo/entre_compus/renderer/seccion.ts';
import { iniciarAvisosDelEquipo } from '../../equipo/reparto/renderer/avisos.ts';
import { iniciarTuEquipo } from '../../equipo/reparto/renderer/hoja.ts';
import { iniciarPreparacion } from '../../fila/preparacion/renderer/tarjeta.ts';
import { iniciarRutina } from '../../fila/rutina/renderer/avisos.ts';
import { iniciarPanelRutina } from '../../fila/rutina/renderer/panel.ts';
import { iniciarFila } from '../../fila/turnos/renderer/iniciar.ts';
import { iniciarBorradores } from '../../firma/borradores/renderer/bloque.ts';
import { iniciarCalidad } from '../../firma/calidad/renderer/seccion.ts';
import { iniciarCobertura } from '../../firma/cobertura/renderer/bloque.ts';
import { iniciarCuadre } from '../../firma/cuadre/renderer/bloque.ts';
import { iniciarEvidencia } from '../../firma/evidencia/renderer/bloque.ts';
import { iniciarExcelencia } from '../../firma/excelencia/renderer/bloque.ts';
import { iniciarLecciones } from '../../firma/lecciones/renderer/lecciones.ts';
import { iniciarCarta } from '../../firma/observaciones/renderer/carta.ts';
import { iniciarEscuchar } from '../../firma/voz/renderer/escuchar.ts';
import { iniciarLeyes } from '../../fuentes/leyes/renderer/iniciar.ts';
import { iniciarLigas } from '../../fuentes/ligas/renderer/iniciar.ts';
import { iniciarSat } from '../../fuentes/sat/renderer/seccion.ts';
import { iniciarCalificacion } from '../../papeles/calificacion/renderer/sola.ts';
import { iniciarRubros } from '../../papeles/lista/renderer/rubros.ts';
import { iniciarMejoras } from '../../papeles/mejoras/renderer/seccion.ts';
import { iniciarRevision } from '../../papeles/revision/renderer/hoja.ts';
import { iniciarTutor } from '../../papeles/tutor/renderer/ajuste.ts';
import { iniciarVersion } from '../../soporte/actualizar/renderer/version.ts';
import { cerrarComentario, iniciarComentarios } from '../../soporte/comentarios/renderer/hoja.ts';
import { iniciarNoFunciono } from '../../soporte/comentarios/renderer/no_funciono/reportar.ts';
import { iniciarDiagnostico } from '../../soporte/diagnostico/renderer/hoja.ts';
import { iniciarFallas } from '../../soporte/fallas/renderer/tarjeta.ts';
import { iniciarRespaldo } from '../../soporte/respaldos/renderer/hoja.ts';
import { PINTORES } from './pintores.ts';
import { presentarVecinos } from './vecinos.ts';

iniciarErrores();
presentarVecinos();
poner(document);
iniciarPiezas();
alPintarCielo(Pegados.alPintarCielo);

// El marco.
iniciarLateral();
iniciarApariencia();
iniciarLetra();
iniciarRed();
iniciarQuienLoVe();
iniciarCelular();
iniciarCuenta();
iniciarEsperaCuenta();
iniciarClaude();
iniciarLigas();
iniciarFila();
// Al abrir, la compu pregunta primero si una preparación de Linux se quedó a medias.
iniciarLinux();
iniciarCompu();
iniciarPaquetes();
iniciarDisco();

// Las auditorías y lo que se ve de la abierta.
iniciarAuditorias();
iniciarCabeza();
iniciarEjemplo();
iniciarDespacho();
iniciarSemana();
iniciarAgenda();
iniciarVisor(PINTORES);
iniciarAqui();
iniciarRubros();
iniciarDelPrograma();
iniciarRevision();
iniciarTutor();
iniciarMejoras();
iniciarDeEquipo();
iniciarContraEquipo();
iniciarPendientes();
iniciarPlaticas();
iniciarVisitas();
iniciarToma();
iniciarFechas();
iniciarSat();
iniciarCliente();
iniciarLiga();
iniciarAlEquipo();
iniciarDetenidos();
iniciarCorrecciones();
iniciarCobertura();
iniciarCuadre();
iniciarBorradores();
iniciarEvidencia();
iniciarEscuchar();
iniciarCalidad();
iniciarExcelencia();
iniciarCarta();
iniciarLecciones();
iniciarADistancia();
iniciarMirar();
iniciarAvisosDelAsistente();
iniciarAccesos();
iniciarAhora();
iniciarTuEquipo();
iniciarAvisosDelEquipo();
iniciarCalificacion();
iniciarPanelRutina();
iniciarMientras();
iniciarPreparacion();
iniciarBuscar(enUnaAuditoria);
iniciarGlosario();
iniciarNotas();
iniciarCopias();
iniciarGuia();
iniciarLeyes();
iniciarDiagnostico();
iniciarRespaldo();
iniciarVersion();
iniciarComentarios();
iniciarNoFunciono();
iniciarFallas();

// El asistente.
iniciarChat();
iniciarTarjetas();
iniciarRutina();

iniciarEntrada();

// Cada hoja ya atiende su botón de cerrar. Aquí va cómo se cierra la que hace más que esconderse.
Hojas.montar(document, {
  cierres: { comentario: cerrarComentario },
  seQuedan: ['comentario'],
  alPintar: ponerFlechaNota,
});

// Lo que mira la página entera va al final, cuando ya nada la cambia: sus estilos se calculan una vez.
iniciarTextos(cortarParrafos);
EsperaViva.empezar();
