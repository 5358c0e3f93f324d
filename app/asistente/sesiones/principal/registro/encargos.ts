// Lo que Varemo le pidió a un asistente y él todavía no acaba: lo programado, lo que alguien decidió en otra compu, la
// revisión del día. Si Claude no le contesta, o se cierra la aplicación, se le pide otra vez aunque después haya hecho
// otra cosa; si la persona se lo detuvo, no. Lo que escribe ella está en su chat, y ella ve si lo repite.
import { join } from 'node:path';
import { enElAno, yaCerro } from '../../../../cimientos/nucleo/principal/ano.ts';
import { crearCuaderno } from '../../../../cimientos/nucleo/principal/cuaderno.ts';
import { crearReintentos, type PiezasDeReintentos } from './reintentos.ts';

export interface Encargo {
  id: string;
  trabajo: string;
  ejercicio: string | null;
  /** Lo que se le vuelve a decir. El que no lo trae lo repite quien lo pidió, en cuanto `toca`. */
  texto?: string | undefined;
  /** Nadie más que él lo quería: si ese año ya cerró su legajo, no se repite. */
  suyo?: boolean;
}

interface Piezas extends PiezasDeReintentos {
  datos: string;
  decirle(trabajo: string, dicho: { texto: string; visible: string }): Promise<boolean>;
  /** Las auditorías de esta compu. */
  conocidas(): readonly string[];
  /** En Windows, los programas de la fila escriben las carpetas como las ve Linux. */
  comoAqui?(carpeta: string): string;
  /** Claude tiene límite, y a la persona no le quitaron el acceso. */
  sePuede(): boolean;
}

/** Los que repite quien los pidió se pueden quedar sin que nadie los necesite. */
const CUANTOS = 300;

const OTRA_VEZ =
  '[Varemo ya te lo había pedido y no quedó terminado: sigue desde donde ibas y, si ya lo hiciste, no lo repitas.]';

export type Encargos = ReturnType<typeof crearEncargos>;

export function crearEncargos(piezas: Piezas) {
  const { trabaja, quedoAMedias } = piezas;
  /** Las versiones de antes guardaban sólo lo programado, como lo escribe el programa de la fila. */
  const deAntes = (uno: Encargo & { pedido?: string; de?: string | null }): Encargo =>
    uno.pedido === undefined
      ? uno
      : {
          id: uno.id,
          trabajo: piezas.comoAqui?.(uno.trabajo) ?? uno.trabajo,
          ejercicio: uno.ejercicio,
          texto: uno.pedido,
          suyo: uno.de === null,
        };
  const cuaderno = crearCuaderno(
    join(piezas.datos, 'sin_contestar.json'),
    (leido): readonly Encargo[] => (Array.isArray(leido) ? leido.map(deAntes) : []),
  );
  const reintentos = crearReintentos(piezas);
  /** Valen desde que se anotan, aunque el disco esté lleno: se escriben con el siguiente cambio. */
  let todos: readonly Encargo[] = [];
  /** Los que él atiende; los demás los dejó sin acabar, como los de antes de abrir la aplicación. */
  const atiende = new Set<string>();
  /** También los que ya acabó: lo que trae otra vez uno puede no saberlo todavía. */
  const pedidos = new Set<string>();
  let leidos: Promise<void> | null = null;
  /** Mientras el archivo no se deje leer, no se le escribe encima. */
  function leer(): Promise<void> {
    leidos ??= cuaderno.leer().then(
      suyos => {
        todos = [...suyos.filter(({ id }) => !pedidos.has(id)), ...todos];
        for (const { id } of suyos) pedidos.add(id);
      },
      () => {
        leidos = null;
      },
    );
    return leidos;
  }

  async function guardar(quedan: readonly Encargo[]): Promise<void> {
    todos = quedan;
    if (leidos) await cuaderno.cambiar(() => todos).catch(() => {});
  }

  async function quitar(sobra: (uno: Encargo) => boolean): Promise<void> {
    await leer();
    const quedan = todos.filter(uno => !sobra(uno));
    if (quedan.length < todos.length) await guardar(quedan);
  }

  const olvidar = (cual: string) => quitar(({ id }) => id === cual);

  /** Cada vez que uno acaba su turno: lo que atendió, o se le detuvo, se olvida. */
  const asentar = () =>
    quitar(({ id, trabajo }) => {
      const yaNoLoAtiende = !trabaja(trabajo) && atiende.delete(id);
      return yaNoLoAtiende && !quedoAMedias(trabajo);
    });

  /** A ese asistente ya se le puede pedir otra vez. */
  function toca(trabajo: string): boolean {
    const yaEspero = reintentos.toca(trabajo);
    return (yaEspero || !quedoAMedias(trabajo)) && !trabaja(trabajo) && piezas.sePuede();
  }

  async function repetirUno({ id, trabajo, texto, suyo }: Encargo): Promise<void> {
    if (suyo && (await yaCerro(trabajo))) return olvidar(id);
    // La otra vez ya se puso su burbuja.
    const dicho = { texto: `${texto}\n\n${OTRA_VEZ}`, visible: '' };
    if (!(await piezas.decirle(trabajo, dicho))) return;
    atiende.add(id);
    reintentos.pedido(trabajo);
  }

  let enCurso: Promise<void> | null = null;
  async function repetir(): Promise<void> {
    await asentar();
    for (const trabajo of piezas.conocidas().filter(toca)) {
      // De uno en uno: con varios a la vez, no se sabría cuál acabó.
      const uno = todos.find(u => u.trabajo === trabajo && u.texto && !atiende.has(u.id));
      // Lo que falle con una no detiene a las demás.
      if (uno) await enElAno(trabajo, uno.ejercicio, () => repetirUno(uno)).catch(() => {});
    }
  }

  return {
    asentar,
    olvidar,
    toca,
    /** Está en algo que le pidió Varemo. */
    atiende: (trabajo: string): boolean =>
      todos.some(uno => uno.trabajo === trabajo && atiende.has(uno.id)),
    /** Ya se le pidió, ésta u otra vez. El que todavía atiende es el mismo pedido. */
    async anotar(encargo: Encargo): Promise<void> {
      const { id, trabajo } = encargo;
      pedidos.add(id);
      if (!atiende.has(id)) reintentos.pedido(trabajo);
      await leer();
      atiende.add(id);
      await guardar([...todos.filter(uno => uno.id !== id), encargo].slice(-CUANTOS));
    },
    /** Se quitó esa auditoría de la compu: si regresa, nadie espera lo de entonces. Si sólo cambió de carpeta, lo debe en la de hoy. */
    async soltar(deCual: string, hoy?: string): Promise<void> {
      await leer();
      // El que no trae texto lo repite quien lo pidió, que lo conoce por su carpeta.
      const siguen = hoy ? todos.filter(uno => uno.trabajo === deCual && uno.texto) : [];
      for (const { id } of siguen) atiende.delete(id);
      const demas = todos.filter(uno => uno.trabajo !== deCual);
      const suyos = siguen.map(uno => ({ ...uno, trabajo: hoy! }));
      if (demas.length < todos.length) await guardar([...demas, ...suyos]);
    },
    /** Ya se le pidió alguna vez, lo haya acabado o no. */
    sePidio: (id: string): Promise<boolean> => leer().then(() => pedidos.has(id)),
    /** Lo dejó sin acabar. */
    quedo: (id: string): Promise<boolean> =>
      asentar().then(() => !atiende.has(id) && todos.some(uno => uno.id === id)),
    /** Le vuelve a pedir lo que ya le toca; una vuelta a la vez. */
    repetir(): Promise<void> {
      enCurso ??= repetir().finally(() => {
        enCurso = null;
      });
      return enCurso;
    },
  };
}
