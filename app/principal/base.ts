// Lo que todos los temas usan: esta compu, su ventana, los programas que abre y las auditorías que
// conoce. Cada tema toma de aquí lo que necesita.
import { join } from 'node:path';
import { carpetaDeDatos } from '../../escritorio/datos.ts';
import { crearEscritorio } from '../../escritorio/escritorio.ts';
import { crearOneDrive } from './auditorias/onedrive/crear.ts';
import { crearLinux } from './linux/crear.ts';
import { carpetaPasajera } from './nucleo/archivos.ts';
import { crearAvisarAuditorias } from './nucleo/auditorias.ts';
import { Bitacora } from './nucleo/bitacora.ts';
import { lugarDeDatos } from './nucleo/datos.ts';
import { foto as escena } from './nucleo/ejemplo.ts';
import { crearEstado } from './nucleo/estado.ts';
import { ponerHerencia } from './nucleo/herencia.ts';
import type { Interruptores } from './nucleo/interruptores.ts';
import { ARMADO } from './nucleo/lugares.ts';
import { crearRegistro } from './nucleo/registro.ts';
import { INSTALADA, leerSistema } from './nucleo/sistema.ts';
import { crearNotificar } from './nucleo/ventana.ts';
import { casaConocida, crearCasaVaremo } from './programas/casa.ts';
import { crearProgramas } from './programas/crear.ts';
import { crearEntorno } from './programas/entorno.ts';
import { elegirInterprete } from './programas/interprete.ts';
import { crearVive } from './programas/vive.ts';

export type Base = ReturnType<typeof crearBase>;

/** `alFallar` recibe la frase con la que se acaba si no puede haber ventana. */
export function crearBase({ foto, humo }: Interruptores, alFallar: (frase: string) => void) {
  // Ni las fotos ni la prueba de humo de una copia de desarrollo tocan lo de la persona.
  const aparte = foto || (humo && !INSTALADA);
  const { datos, sinDatos, ventana } = lugarDeDatos(aparte ? carpetaPasajera() : carpetaDeDatos());
  const estado = crearEstado();
  const bitacora = new Bitacora();
  const anotar = (texto: string) => bitacora.anotar(texto);

  const sistema = leerSistema(datos);
  const linux = crearLinux(sistema);
  ponerHerencia(sistema, linux);
  const interprete = elegirInterprete(sistema);
  const registro = crearRegistro({ datos, linux });
  const onedrive = crearOneDrive(sistema);
  if (!foto) onedrive.empezar();
  const frenado = () => estado.claudeFrenado;
  const programas = crearProgramas({
    sistema,
    frenado,
    linux,
    interprete,
    anotar,
    primeraLectura: onedrive.primeraLectura,
    carpetasDelEquipo: registro.carpetasDelEquipo,
  });

  const escritorio = crearEscritorio({
    datos: ventana,
    piezas: join(ARMADO, 'escritorio'),
    sinVentana: foto,
    alFallar,
  });

  return {
    foto,
    datos,
    sinDatos,
    estado,
    bitacora,
    anotar,
    sistema,
    mac: sistema.plataforma === 'darwin',
    linux,
    interprete,
    registro,
    onedrive,
    ...programas,
    entorno: crearEntorno({
      ...{ sistema, linux, interprete, frenado },
      plan: () => estado.plan,
    }),
    casaVaremo: crearCasaVaremo(sistema, linux),
    casaConocida: () => casaConocida(linux),
    vive: crearVive(linux),
    escritorio,
    notificar: foto
      ? async (aviso: { titulo: string; texto: string }) => void escena.notificaciones.push(aviso)
      : crearNotificar(escritorio, estado),
    avisarAuditorias: crearAvisarAuditorias(estado),
    /** La carpeta de trabajo de la auditoría abierta. */
    abierta: () => estado.carpeta,
    /** Las de todas las auditorías de esta compu. */
    trabajos: async () => (await registro.auditoriasDeLaCompu()).map(({ trabajo }) => trabajo),
  };
}
