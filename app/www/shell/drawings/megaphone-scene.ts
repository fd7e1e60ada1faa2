import { Scene, ScenePart } from './scene';
import { floatingDots, sparkles } from './scene-parts';

/** Somebody has something to tell. */
export const megaphone: Scene = {
  name: 'megaphone',
  width: 200,
  height: 110,
  parts: [
    ...floatingDots([28, 30, 4], [174, 88, 5]),
    ...sparkles([172, 26]),
    {
      name: 'handle',
      enter: 'rise',
      at: 200,
      shapes: [['surface', 'M72 66l6 26a4 4 0 0 0 4 3h6a4 4 0 0 0 4-5l-6-24z']],
    },
    {
      name: 'megaphone',
      enter: 'rise',
      at: 100,
      shapes: [
        ['surface', 'M66 40l50-22v72L66 68z'],
        ['fill', 'M66 40H54a14 14 0 0 0 0 28h12z'],
        ['screen', 'M116 18a9 36 0 0 1 0 72 9 36 0 0 1 0-72z'],
      ],
    },
    ...['M136 42a18 18 0 0 1 0 24', 'M146 32a32 32 0 0 1 0 44'].map((outline, i): ScenePart => ({
      name: `wave ${i}`,
      enter: 'draw',
      at: 700 + 300 * i,
      motion: 'wave',
      shapes: [['line', outline]],
    })),
  ],
};
