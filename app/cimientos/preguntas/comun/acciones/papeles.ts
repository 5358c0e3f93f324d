// Lo que se le pide a un papel en esta compu: hacerlo, calificarlo, corregirlo, buscarle pruebas.
import { citado } from '../../../texto/comun/comillas.ts';
import { type Acciones, DE_LA_FILA, SE_DETIENE } from './frases.ts';

/** Quien aprueba lo que pide un auxiliar. */
const OTRO_APRUEBA = 'el encargado o el socio';

export const deLosPapeles = {
  calificar: ({
    nombres,
    auxiliar = false,
  }: {
    nombres: readonly string[];
    auxiliar?: boolean;
  }) => {
    const uno = nombres.length === 1;
    const revisan = uno ? 'Se revisa contra sus fuentes.' : 'Se revisan contra sus fuentes.';
    const los = uno ? 'lo' : 'los';
    const despues = auxiliar
      ? `Después ${los} revisa y ${los} aprueba ${OTRO_APRUEBA}.`
      : `Después te toca revisar${los} y aprobar${los}.`;
    return {
      asistente: true,
      pregunta: uno ? `¿Calificar ${citado(nombres[0]!)}?` : `¿Calificar los ${nombres.length}?`,
      boton: uno ? 'Calificarlo' : `Calificar los ${nombres.length}`,
      texto: `${revisan} ${despues}`,
      vuelta: SE_DETIENE,
    };
  },
  hacerPapel: ({
    nombre,
    otro,
    auxiliar = false,
  }: {
    nombre: string;
    /** De quién es el papel en el reparto del equipo, si es de otra persona. */
    otro?: string | null;
    auxiliar?: boolean;
  }) => ({
    asistente: true,
    pregunta: `¿Hacer ${citado(nombre)}?`,
    boton: 'Hacerlo',
    texto: `${otro ? `${otro} en el reparto: si lo haces aquí, avísale para que no lo haga también. ` : ''}Entra a la fila de esta compu y arranca en cuanto haya lugar. Al terminar se revisa, y después ${auxiliar ? `lo aprueba ${OTRO_APRUEBA}` : 'te toca a ti'}.`,
    vuelta: DE_LA_FILA,
  }),
  completar: ({ n }: { n: number }) => ({
    asistente: true,
    pregunta: n === 1 ? '¿Completarlo?' : '¿Completarlos?',
    boton: n === 1 ? 'Completarlo' : 'Completarlos',
    texto:
      n === 1
        ? 'El asistente lo hace otra vez, con el año entero. Al terminar se revisa y se aprueba de nuevo.'
        : `El asistente hace otra vez los ${n}, con el año entero. Al terminar se revisan y se aprueban de nuevo.`,
    vuelta: DE_LA_FILA,
  }),
  instruir: ({ nombre }: { nombre: string }) => ({
    asistente: true,
    pregunta: `¿Instruir ${citado(nombre)}?`,
    boton: 'Instruirlo',
    texto:
      'El asistente le escribe su instructivo, lo estrena con una prueba desde cero y lo revisa el asistente revisor: tres asistentes, a fondo. Si le falta algo para instruirse, te lo dice.',
    vuelta: DE_LA_FILA,
  }),
  decidido: ({ n = 1 }: { n?: number } = {}) => ({
    asistente: true,
    pregunta: '¿Revisar si ya se decidió?',
    boton: 'Revisarlo',
    texto: `El asistente revisa si ya se decidió lo que ${n === 1 ? 'espera ese papel' : `esperan esos ${n} papeles`}: si ya está, ${quitaYCorre(n)}; si no, te dice quién lo decide y qué sigue.`,
    vuelta: SE_DETIENE,
  }),
  llego: ({ n = 1, archivo }: { n?: number; archivo?: string | null } = {}) => {
    const para = n === 1 ? 'ese papel' : `esos ${n} papeles`;
    const sigue = `${quitaYCorre(n)}; si no, te dice qué sigue faltando.`;
    return {
      asistente: true,
      pregunta: archivo ? '¿Revisarlo ahora?' : '¿Revisar si ya llegó?',
      boton: archivo ? 'Revisarlo ahora' : 'Revisarlo',
      texto: archivo
        ? `El asistente abre ${citado(archivo)} sólo para ${para}: si es lo que faltaba, ${sigue}`
        : `El asistente revisa lo nuevo sólo para ${para}: si ya está, ${sigue}`,
      vuelta: SE_DETIENE,
    };
  },
  adelantarlos: () => ({
    asistente: true,
    pregunta: '¿Adelantarlos?',
    boton: 'Adelantarlos',
    texto:
      'El asistente adelanta, con el corte de la visita abierta, los que ya tengan todo; los que van al cierre siguen esperando.',
    vuelta: DE_LA_FILA,
  }),
  adelantarlo: () => ({
    asistente: true,
    pregunta: '¿Adelantarlo?',
    boton: 'Adelantarlo',
    texto:
      'Si ya tiene todo, el asistente adelanta lo que se pueda con el corte de la visita abierta; si va al cierre o le falta algo, te dice por qué espera.',
    vuelta: DE_LA_FILA,
  }),
  aplicarRespuestas: ({ nombre }: { nombre: string }) => ({
    asistente: true,
    pregunta: `¿Aplicar las respuestas a ${citado(nombre)}?`,
    boton: 'Aplicarlas',
    texto:
      'El asistente las aplica ahora. Si alguna pide cambiar el papel, lo corrige y te dice qué cambió; después te toca aprobarlo.',
    vuelta: SE_DETIENE,
  }),
  corregirAhora: ({ nombre, auxiliar = false }: { nombre: string; auxiliar?: boolean }) => ({
    asistente: true,
    pregunta: `¿Corregir ${citado(nombre)} ahora?`,
    boton: 'Corregir ahora',
    texto: `El asistente corrige en el papel lo que encontró su revisión, con las respuestas que ya tiene, y lo deja listo para que lo ${auxiliar ? `apruebe ${OTRO_APRUEBA}` : 'apruebes'}.`,
    vuelta: DE_LA_FILA,
  }),
  leerDeFuera: ({ nombre }: { nombre: string }) => ({
    asistente: true,
    pregunta: '¿Que lo lea alguien de fuera?',
    boton: 'Que lo lea',
    texto: `Un asistente que no hizo ${citado(nombre)} lo lee sin abrir sus fuentes y dice si se entiende qué se hizo, qué salió y qué se concluyó. Si no se entiende, el papel regresa con lo que le faltó; si ya está aprobado, sigue así y eso queda en pendientes para el encargado.`,
    vuelta: SE_DETIENE,
  }),
  buscarEnContra: ({ nombre }: { nombre: string }) => ({
    asistente: true,
    pregunta: '¿Buscar en contra?',
    boton: 'Buscar en contra',
    texto: `Un asistente busca en las copias de las carpetas lo que contradiga la conclusión de ${citado(nombre)}: otra fuente que diga distinto, un hecho posterior, una explicación sin documento. Lo que encuentre sale aquí con su fuente; el papel no cambia.`,
    vuelta: SE_DETIENE,
  }),
  confirmarSupuesto: () => ({
    asistente: true,
    pregunta: '¿Buscar con qué confirmarlo?',
    boton: 'Buscarlo',
    texto:
      'El asistente busca en las copias de las carpetas lo que lo confirme. Si lo encuentra, lo anota con su archivo; si no, te dice qué pedir y a quién.',
    vuelta: SE_DETIENE,
  }),
  mejoraYa: () => ({
    asistente: true,
    pregunta: '¿Hacerlo ya?',
    boton: 'Hacerlo ya',
    texto:
      'Tu comentario se guarda y el asistente lo revisa ahora contra el papel, sus fuentes y la norma. Si choca con algo, te avisa antes de cambiar nada.',
    vuelta: SE_DETIENE,
  }),
  mejoraRevisar: () => ({
    asistente: true,
    pregunta: '¿Que lo revise el asistente?',
    boton: 'Que lo revise',
    texto:
      'Le pasas tu versión: revisa cada cambio contra la evidencia y la norma, y decide a dónde va.',
    vuelta: 'Lo que cambie una plantilla o un instructivo se puede deshacer.',
  }),
  juntarInstructivo: ({ papel }: { papel: string }) => ({
    asistente: true,
    pregunta: '¿Juntarlos?',
    boton: 'Juntarlos',
    texto: `El asistente compara el instructivo de tu despacho de ${citado(papel)} con lo que corrigió Varemo y propone uno con las dos cosas. Entra después de su prueba desde cero.`,
    vuelta: SE_DETIENE,
  }),
  contraTerminado: () => ({
    pregunta: '¿Ya está terminado el del equipo?',
    boton: 'Ya está terminado',
    texto: 'Queda con tu nombre, y Varemo lo compara con esta versión.',
    vuelta: 'Si después cambia, vuelve a esperar.',
  }),
} satisfies Acciones;

function quitaYCorre(n: number): string {
  return n === 1 ? 'le quita la espera y lo corre' : 'les quita la espera y los corre';
}
