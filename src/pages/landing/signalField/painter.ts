// Paints a whole canvas with one fragment shader.

export interface Painter {
  /** False while the driver still compiles. Throws when it can't. */
  isReady(): boolean;
  /** Gives the shader's uniforms their values, one to three numbers each, and paints. */
  paint(values: Record<string, readonly number[]>): void;
}

/** One triangle that covers the whole canvas, and needs no data. */
const vertexShader = `#version 300 es
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1);
}`;

export function createPainter(gl: WebGL2RenderingContext, fragmentShader: string): Painter {
  const program = gl.createProgram();
  const shaders = [
    [gl.VERTEX_SHADER, vertexShader],
    [gl.FRAGMENT_SHADER, fragmentShader],
  ].map(([type, source]) => {
    const shader = gl.createShader(type as number)!;
    gl.shaderSource(shader, source as string);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    return shader;
  });
  gl.linkProgram(program);
  // Some drivers compile for a second. Any question but this extension's makes the page wait for them.
  const parallel = gl.getExtension('KHR_parallel_shader_compile');
  const setters = [gl.uniform1fv, gl.uniform2fv, gl.uniform3fv];
  const locations: Record<string, WebGLUniformLocation | null> = {};
  let ready = false;

  return {
    isReady() {
      if (ready) return true;
      if (parallel && !gl.getProgramParameter(program, parallel.COMPLETION_STATUS_KHR)) return false;
      if (!gl.getProgramParameter(program, gl.LINK_STATUS) && !gl.isContextLost()) {
        const logs = [...shaders.map((shader) => gl.getShaderInfoLog(shader)), gl.getProgramInfoLog(program)];
        throw new Error(`The shader can't be used: ${logs.filter(Boolean).join('\n')}`);
      }
      return (ready = true);
    },
    paint(values) {
      gl.useProgram(program);
      for (const [name, numbers] of Object.entries(values)) {
        locations[name] ??= gl.getUniformLocation(program, name);
        setters[numbers.length - 1]!.call(gl, locations[name]!, numbers);
      }
      gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
    },
  };
}
