// La forma de un equipo: su nombre, su gente y sus auditorías.
import { campoTexto, type Mensaje } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { interruptores } from '../../../cimientos/piezas/renderer/campos/interruptores.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conEscape,
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { recordarForma } from '../../cuenta/renderer/escrito.ts';
import { cambioLaGente } from '../../gente/renderer/cambios.ts';
import {
  type Equipo,
  type EquipoPorGuardar,
  loQueLeFalta,
  type VistaDeEquipos,
} from '../comun/vista.ts';

interface Acciones {
  alCancelar: () => void;
  alGuardar: (dice: string) => void;
  decir: Mensaje['decir'];
}

/** Ya hay uno idéntico. */
async function yaEsta({ nombre, personas, empresas }: EquipoPorGuardar): Promise<boolean> {
  const leidos = await varemo.equipos().catch(() => null);
  const mismos = (unos: readonly string[], otros: readonly string[]) =>
    String([...unos].sort()) === String([...otros].sort());
  return (
    leidos !== null &&
    'equipos' in leidos &&
    leidos.equipos.some(
      uno => uno.nombre === nombre && mismos(uno.ids, personas) && mismos(uno.empresas, empresas),
    )
  );
}

/** Sin equipo, uno nuevo. */
export function formaDelEquipo(
  equipo: Equipo | null,
  { personas, auditorias }: VistaDeEquipos['opciones'],
  { alCancelar, alGuardar, decir }: Acciones,
): HTMLFormElement {
  const nombre = campoTexto(
    'Nombre del equipo (por ejemplo, Equipo Norte)',
    'Nombre del equipo',
    80,
  );
  nombre.value = equipo?.nombre ?? '';
  const gente = interruptores(
    'Su gente',
    personas.map(({ id, nombre: texto, papel }) => ({
      id,
      texto,
      pastillas: [{ texto: papel }],
      prendido: equipo?.ids.includes(id),
    })),
  );
  const suyas = interruptores(
    'Sus auditorías',
    auditorias.map(({ huella, nombre: texto }) => ({
      id: huella,
      texto,
      prendido: equipo?.empresas.includes(huella),
    })),
  );
  /** Las que aquí nadie conoce ahora por su nombre siguen siendo del equipo. */
  const sinNombre = (equipo?.empresas ?? []).filter(
    una => !auditorias.some(({ huella }) => huella === una),
  );
  const guardar = boton('boton-acento', equipo ? 'Guardar' : 'Armar el equipo');
  guardar.type = 'submit';
  const cancelar = boton('boton-texto', 'Cancelar', () => {
    borrador?.quitar();
    alCancelar();
  });
  const botones = botonesJuntos('hoja-acciones', cancelar, guardar);
  const forma = con(
    nodo('form', 'equipo-forma'),
    nombre,
    nodo(
      'p',
      'nota',
      'Quien esté aquí ve estas auditorías, además de las que firma, lleva o reparte.',
    ),
    gente.caja,
    suyas.caja,
    botones,
  );
  // Si algo de él cambia mientras tanto, no se pinta encima de lo que se escoge.
  forma.dataset.escribe = '';
  const deQuienes = [...personas.map(({ id }) => id), ...auditorias.map(({ huella }) => huella)];
  // Uno que ya existe se enseña siempre como está.
  const borrador = equipo ? null : recordarForma(forma, 'equipo', JSON.stringify(deQuienes));
  // Escape sólo la cierra: lo que se escogió regresa al abrirla otra vez.
  conEscape(forma, alCancelar);

  /** Pudo perderse sólo la respuesta: mandado otra vez quedaría doble. */
  let quizaQuedo = false;
  async function mandar(pedido: EquipoPorGuardar): Promise<void> {
    if (!quizaQuedo || !(await yaEsta(pedido))) {
      const r = await varemo.guardarEquipo(pedido).catch(() => null);
      quizaQuedo = equipo === null;
      if (!r || 'error' in r) throw noSePudo(r?.error || 'No se pudo guardar el equipo.');
    }
    borrador?.quitar();
    // Hasta que se lea como quedó, no se enseña como estaba.
    delete forma.dataset.escribe;
    await cambioLaGente();
    alGuardar(`Listo: “${pedido.nombre}” quedó ${equipo ? 'guardado' : 'armado'}.`);
  }

  forma.addEventListener('submit', envio => {
    envio.preventDefault();
    const pedido: EquipoPorGuardar = {
      ...(equipo && {
        id: equipo.id,
        habia: { nombre: equipo.nombre, personas: equipo.ids, empresas: equipo.empresas },
      }),
      nombre: nombre.value.replace(/\s+/g, ' ').trim(),
      personas: gente.prendidos(),
      empresas: [...suyas.prendidos(), ...sinNombre],
    };
    const falta = loQueLeFalta(pedido);
    decir(falta ?? '', falta !== null);
    if (falta) return;
    const q = preguntaDe('guardarEquipo', {
      nombre: pedido.nombre,
      nuevo: equipo === null,
      personas: pedido.personas.length,
      auditorias: pedido.empresas.length,
    });
    const pregunta = preguntaEn(forma, q, () => mandar(pedido), { reemplaza: botones });
    // Con otro nombre u otra gente, ya no es lo que se preguntó.
    forma.addEventListener('input', () => pregunta?.cerrarPregunta?.(), { once: true });
  });
  return forma;
}
