// Lo que todos los temas usan: esta compu, su ventana, los programas que abre y las auditorías que
// conoce. Cada tema toma de aquí lo que necesita.
import { join } from 'node:path';
import { carpetaDeDatos } from '../../../../escritorio/datos.ts';
import { crearEscritorio } from '../../../../escritorio/escritorio.ts';
import { crearLinux } from '../../linux/principal/crear.ts';
import { crearOneDrive } from '../../onedrive/principal/crear.ts';
import { casaConocida, crearCasaVaremo } from '../../programas/principal/casa.ts';
import { crearProgramas } from '../../programas/principal/crear.ts';
import { crearEntorno } from '../../programas/principal/entorno.ts';
import { elegirInterprete } from '../../programas/principal/interprete.ts';
import { crearVive } from '../../programas/principal/vive.ts';
import { carpetaPasajera } from './archivos.ts';
import { crearAvisarAuditorias } from './avisar_auditorias.ts';
import { Bitacora } from './bitacora.ts';
import { lugarDeDatos } from './datos.ts';
import { foto as escena } from './ejemplo.ts';
import { crearEstado } from './estado.ts';
import { ponerHerencia } from './herencia.ts';
import type { Interruptores } from './interruptores.ts';
import { ARMADO } from './lugares.ts';
import { crearRegistro } from './registro.ts';
import { INSTALADA, leerSistema } from './sistema.ts';
import { crearNotificar } from './ventana.ts';

export type Base = ReturnType<typeof crearBase>;

/** `alFallar` recibe la frase con la que se acaba si no puede haber ventana. */
export function crearBase(
  { foto, humo, cursorReal }: Interruptores,
  alFallar: (frase: string) => void,
) {
  // Ni las fotos ni la prueba de humo de una copia de desarrollo tocan lo de la persona.
  const aparte = foto || (humo && !INSTALADA);
  const { datos, sinDatos, sinEspacio, ventana } = lugarDeDatos(
    aparte ? carpetaPasajera() : carpetaDeDatos(),
  );
  const estado = crearEstado();
  const bitacora = new Bitacora();
  const anotar = (texto: string) => bitacora.anotar(texto);

  const sistema = leerSistema(datos);
  const linux = crearLinux(sistema, anotar);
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
    antes: () => Promise.all([onedrive.primeraLectura(), estado.pintandose]),
    carpetasDelEquipo: registro.carpetasDelEquipo,
  });

  const escritorio = crearEscritorio({
    datos: ventana,
    piezas: join(ARMADO, 'escritorio'),
    sinVentana: foto && !cursorReal,
    sinEscala: foto,
    alFallar,
  });

  return {
    foto,
    datos,
    sinDatos,
    sinEspacio,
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
      sistema,
      linux,
      interprete,
      frenado,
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
    /** Esa carpeta es la de una auditoría de esta compu: lo que pide la página puede ser de cualquiera. */
    conocida: (trabajo: unknown): trabajo is string =>
      typeof trabajo === 'string' &&
      (trabajo === estado.carpeta || registro.leerRegistro().recientes.includes(trabajo)),
    /** Las de todas las auditorías de esta compu. */
    trabajos: async () => (await registro.auditoriasDeLaCompu()).map(({ trabajo }) => trabajo),
  };
}
