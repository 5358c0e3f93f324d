// La página, de arriba abajo: qué se enciende y en qué orden. Aquí sólo se ponen oyentes y lo que se ve
// en el primer cuadro; lo que una hoja necesita se prepara cuando se abre.
import './globales.ts';
import { iniciarAhora } from './ahora/tarjeta.ts';
import { iniciarAlEquipo } from './al_equipo/seccion.ts';
import { iniciarAuditorias } from './auditorias/iniciar.ts';
import { hayAuditoriaAbierta } from './auditorias/lista.ts';
import { iniciarBuscar } from './buscar/hoja.ts';
import { iniciarCalificacion } from './calificacion/sola.ts';
import { iniciarCapacidad } from './capacidad/parte.ts';
import { iniciarChat } from './chat/iniciar.ts';
import { iniciarClaude } from './claude/iniciar.ts';
import { iniciarLiga } from './cliente/liga.ts';
import { iniciarCliente } from './cliente/seccion.ts';
import { iniciarCompu } from './compu/iniciar.ts';
import { iniciarCopias } from './copias/iniciar.ts';
import { iniciarAvisosDelAsistente } from './correcciones/avisos.ts';
import { iniciarCorrecciones } from './correcciones/seccion.ts';
import { iniciarEsperaCuenta } from './cuenta/espera.ts';
import { iniciarCuenta } from './cuenta/hoja.ts';
import { iniciarDisco } from './disco/iniciar.ts';
import { iniciarEjemplo } from './ejemplo/ofertas.ts';
import { iniciarEntrada } from './entrada/entrar.ts';
import { iniciarFechas } from './fechas/calendario.ts';
import { iniciarFila } from './fila/iniciar.ts';
import { iniciarGlosario } from './glosario/hoja.ts';
import { iniciarGuia } from './guia/vista.ts';
import { iniciarLeyes } from './leyes/iniciar.ts';
import { iniciarLigas } from './ligas/iniciar.ts';
import { iniciarLinux } from './linux/iniciar.ts';
import { iniciarApariencia } from './marco/apariencia.ts';
import { alPintarCielo } from './marco/cielo.ts';
import { iniciarErrores } from './marco/errores.ts';
import { iniciarLateral } from './marco/lateral.ts';
import { iniciarLetra } from './marco/letra.ts';
import { iniciarRed } from './marco/red.ts';
import { iniciarMejoras } from './mejoras/seccion.ts';
import { iniciarMientras } from './mientras/tarjeta.ts';
import { iniciarNotas } from './notas/hoja.ts';
import { iniciarCabeza } from './panel/cabeza.ts';
import { PINTORES } from './panel/tabla.ts';
import { iniciarVisor } from './panel/visor.ts';
import { iniciarRubros } from './papeles/rubros.ts';
import { iniciarPaquetes } from './paquetes/iniciar.ts';
import { iniciarDelPrograma } from './pendientes/del_programa.ts';
import { iniciarPendientes } from './pendientes/seccion.ts';
import * as Hojas from './piezas/hojas/pila.ts';
import { poner } from './piezas/iconos/iconos.ts';
import { iniciarPiezas } from './piezas/iniciar.ts';
import * as Pegados from './piezas/largas/pegados.ts';
import { cortarParrafos } from './piezas/pliegues/pliegues.ts';
import * as EsperaViva from './piezas/senales/esperas.ts';
import { iniciarPlaticas } from './platicas/hoja.ts';
import { iniciarPreparacion } from './preparacion/tarjeta.ts';
import { iniciarRevision } from './revision/hoja.ts';
import { iniciarRutina } from './rutina/avisos.ts';
import { iniciarPanelRutina } from './rutina/panel.ts';
import { iniciarSat } from './sat/seccion.ts';
import { iniciarTarjetas } from './tarjetas/chat.ts';
import { iniciarTextos } from './texto/iniciar.ts';
import { iniciarTutor } from './tutor/ajuste.ts';
import { iniciarVisitas } from './visitas/seccion.ts';

iniciarErrores();
poner(document);
iniciarPiezas();
alPintarCielo(Pegados.alPintarCielo);

// El marco.
iniciarLateral();
iniciarApariencia();
iniciarLetra();
iniciarRed();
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
iniciarVisor(PINTORES);
iniciarRubros();
iniciarDelPrograma();
iniciarRevision();
iniciarTutor();
iniciarMejoras();
iniciarPendientes();
iniciarPlaticas();
iniciarVisitas();
iniciarFechas();
iniciarSat();
iniciarCliente();
iniciarLiga();
iniciarAlEquipo();
iniciarCorrecciones();
iniciarAvisosDelAsistente();
iniciarAhora();
iniciarCapacidad();
iniciarCalificacion();
iniciarPanelRutina();
iniciarMientras();
iniciarPreparacion();
iniciarBuscar(hayAuditoriaAbierta);
iniciarGlosario();
iniciarNotas();
iniciarCopias();
iniciarGuia();
iniciarLeyes();

// El asistente.
iniciarChat();
iniciarTarjetas();
iniciarRutina();

iniciarEntrada();

// Cada hoja ya atiende su botón de cerrar. Aquí va cómo se cierra la que hace más que esconderse.
Hojas.montar(document, { cierres: {} });

// Lo que mira la página entera va al final, cuando ya nada la cambia: sus estilos se calculan una vez.
iniciarTextos(cortarParrafos);
EsperaViva.empezar();
