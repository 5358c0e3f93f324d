// Todo lo que cruza entre la página y el proceso principal, tema por tema.
import { alEquipo } from './al_equipo/puente.ts';
import { auditorias, despacho, equipo, onedrive } from './auditorias/puente.ts';
import { calificacion } from './calificacion/puente.ts';
import { capacidad } from './capacidad/puente.ts';
import { chat } from './chat/puente.ts';
import { claude, claudeCode } from './claude/puente.ts';
import { cliente } from './cliente/puente.ts';
import { antivirus, compu } from './compu/puente.ts';
import { copias } from './copias/puente.ts';
import { correcciones } from './correcciones/puente.ts';
import { disco } from './disco/puente.ts';
import { ejemplo } from './ejemplo/puente.ts';
import { entrada } from './entrada/puente.ts';
import { fechas } from './fechas/puente.ts';
import { fila } from './fila/puente.ts';
import { guia } from './guia/puente.ts';
import { leyes } from './leyes/puente.ts';
import { ligas } from './ligas/puente.ts';
import { linux } from './linux/puente.ts';
import { marco } from './marco/puente.ts';
import { mejoras } from './mejoras/puente.ts';
import { mientras } from './mientras/puente.ts';
import { notas } from './notas/puente.ts';
import { nube } from './nube/puente.ts';
import { nucleo } from './nucleo/puente.ts';
import { panel } from './panel/puente.ts';
import { papeles } from './papeles/puente.ts';
import { paquetes } from './paquetes/puente.ts';
import { pendientes } from './pendientes/puente.ts';
import { respuestas } from './respuestas/puente.ts';
import { revision } from './revision/puente.ts';
import { rutas } from './rutas/puente.ts';
import { rutina } from './rutina/puente.ts';
import { sat } from './sat/puente.ts';
import { sesiones } from './sesiones/puente.ts';
import { aclaraciones } from './sesiones/puente_aclaraciones.ts';
import { adjuntos } from './sesiones/puente_adjuntos.ts';
import { tarjetas } from './tarjetas/puente.ts';
import { tutor } from './tutor/puente.ts';
import { version } from './version/puente.ts';
import { visitas } from './visitas/puente.ts';

export const PUENTE = {
  ...alEquipo,
  ...antivirus,
  ...auditorias,
  ...calificacion,
  ...despacho,
  ...equipo,
  ...onedrive,
  ...capacidad,
  ...chat,
  ...claude,
  ...claudeCode,
  ...cliente,
  ...compu,
  ...copias,
  ...correcciones,
  ...disco,
  ...ejemplo,
  ...entrada,
  ...fechas,
  ...fila,
  ...guia,
  ...leyes,
  ...ligas,
  ...linux,
  ...marco,
  ...mejoras,
  ...mientras,
  ...notas,
  ...nube,
  ...nucleo,
  ...panel,
  ...papeles,
  ...paquetes,
  ...pendientes,
  ...respuestas,
  ...revision,
  ...rutas,
  ...rutina,
  ...sat,
  ...sesiones,
  ...aclaraciones,
  ...adjuntos,
  ...tarjetas,
  ...tutor,
  ...version,
  ...visitas,
};
