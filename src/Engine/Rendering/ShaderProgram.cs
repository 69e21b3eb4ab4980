/*
 * Compiles and links one shader variant into an OpenGL program and keeps C# copies of some of its
 * uniform values to spare repeated calls. The constructor links first, then binds the uniform
 * blocks, looks up locations and hands each texture its own unit. Afterwards a caller makes the
 * program current through Id and uses the setters. These write to whichever program is in use, so
 * calling them while another one is current would change that one and leave the remembered values
 * wrong.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>A linked program. It knows the locations of its uniforms and what they hold, and sends only what differs.</summary>
internal sealed class ShaderProgram : IDisposable
{
    /// <summary>Binding points of the uniform blocks, equal in all programs.</summary>
    public const uint CameraBlock = 0,
        BoneBlock = 1;

    /// <summary>The most instances in one draw call. Common.glsl has the same number.</summary>
    public const int MaxInstances = 32;

    private readonly GL _gl;
    private readonly GpuHandle _program;
    /// <summary>
    /// Each location is -1 when the linked program has no such uniform. OpenGL ignores writes to
    /// -1, so most setters go without a check.
    /// </summary>
    private readonly int _world;
    private readonly int _alphaTerms;
    private readonly int _shapeRows;
    private readonly int _shapeCount;
    private readonly int _shapes;
    private readonly int _line;
    /// <summary>
    /// Both start at zero, like the uniforms of a newly linked program, so a first call with zero
    /// is rightly skipped.
    /// </summary>
    private Vector2 _alphaTermsNow;
    private float _lineNow;

    public ShaderProgram(GpuContext gpu, Shader shader, ShaderSource source)
    {
        _gl = gpu.Gl;
        _program = new GpuHandle(gpu, GpuKind.Program, _gl.CreateProgram());
        Link(source);
        // The sampler units below are set with Uniform1, which needs this program to be current.
        // It stays in use after construction.
        _gl.UseProgram(Id);
        BindBlock("CameraBlock", CameraBlock);
        BindBlock("BoneBlock", BoneBlock);
        _world = LocationOf("_World");
        _alphaTerms = LocationOf("_alphaTerms");
        _line = LocationOf("_line");
        _shapeRows = LocationOf("_shapeRows");
        _shapeCount = LocationOf("_shapeCount");
        _shapes = LocationOf("_shapes");
        Inputs = InputsOf(shader);
        // Must follow InputsOf, which uses up the first units: after three material textures
        // (units 0 to 2) the shape texture gets unit 3 and TextureCount becomes 4.
        if (LocationOf("_shapeTexture") is >= 0 and var shapeTexture)
        {
            ShapeUnit = TextureCount++;
            _gl.Uniform1(shapeTexture, ShapeUnit);
        }
        if (TextureCount > GpuBindings.MaxTextures)
            throw new InvalidDataException($"The shader {source} reads {TextureCount} textures; {GpuBindings.MaxTextures} is the most.");
    }

    public uint Id => _program.Id;

    /// <summary>The inputs that the compiler kept.</summary>
    public ProgramInput[] Inputs { get; }

    private int TextureCount { get; set; }
    public int ShapeUnit { get; }

    /// <summary>The world matrix of the item, and those of its further instances.</summary>
    public unsafe void SetWorlds(ReadOnlySpan<Matrix4x4> worlds)
    {
        // No transpose is asked for: the rows of a Matrix4x4 arrive as GLSL columns, which turns
        // its row-vector convention into the matrix * vector form.
        if (_world >= 0)
            fixed (Matrix4x4* matrix = worlds)
                _gl.UniformMatrix4(_world, (uint)worlds.Length, false, (float*)matrix);
    }

    /// <summary>The factor of the shader's own alpha, and what is added to it.</summary>
    public void SetAlphaTerms(Vector2 terms)
    {
        if (_alphaTermsNow == terms)
            return;
        _alphaTermsNow = terms;
        _gl.Uniform2(_alphaTerms, terms);
    }

    /// <summary>The strength of the outline, 0 to 1. Small things have none.</summary>
    public void SetOutlineStrength(float share)
    {
        if (_lineNow == share)
            return;
        _lineNow = share;
        _gl.Uniform1(_line, share);
    }

    public void SetShapes(int rows, ReadOnlySpan<Vector2> shapes)
    {
        // Sent on each call, without comparison. The array's count is in vectors, not floats:
        // three shapes are cast to six floats and sent with count 3. With no shapes, the old array
        // contents stay and only the count tells.
        _gl.Uniform1(_shapeRows, rows);
        _gl.Uniform1(_shapeCount, shapes.Length);
        if (shapes.Length > 0)
            _gl.Uniform2(_shapes, (uint)shapes.Length, System.Runtime.InteropServices.MemoryMarshal.Cast<Vector2, float>(shapes));
    }

    /// <summary>The program must be in use.</summary>
    public void Set(ref ProgramInput input, Vector4 value)
    {
        // The input comes by ref because it is a struct: on a copy, the new value of Now would be
        // lost. All four components are compared, though a Float sends only X.
        if (input.Now == value)
            return;
        input.Now = value;
        if (input.Kind == ShaderPropertyKind.Float)
            _gl.Uniform1(input.Location, value.X);
        else
            _gl.Uniform4(input.Location, value);
    }

    public void Dispose() => _program.Dispose();

    private void Link(ShaderSource source)
    {
        var vertex = Compile(ShaderType.VertexShader, source.Vertex, source);
        var fragment = Compile(ShaderType.FragmentShader, source.Fragment, source);
        _gl.AttachShader(Id, vertex);
        _gl.AttachShader(Id, fragment);
        _gl.LinkProgram(Id);
        // An attached shader is only flagged here; OpenGL frees it once the program is deleted.
        _gl.DeleteShader(vertex);
        _gl.DeleteShader(fragment);
        if (_gl.GetProgram(Id, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidDataException($"The shader {source} does not link: {_gl.GetProgramInfoLog(Id)}");
    }

    private uint Compile(ShaderType stage, string text, ShaderSource source)
    {
        var shader = _gl.CreateShader(stage);
        _gl.ShaderSource(shader, text);
        _gl.CompileShader(shader);
        if (_gl.GetShader(shader, ShaderParameterName.CompileStatus) != 0)
            return shader;
        // The log has to be read before the shader that owns it is deleted.
        var message = _gl.GetShaderInfoLog(shader);
        _gl.DeleteShader(shader);
        throw new InvalidDataException($"The shader {source} does not compile: {message}");
    }

    private int LocationOf(string name) => _gl.GetUniformLocation(Id, name);

    private void BindBlock(string name, uint binding)
    {
        // The index is uint.MaxValue, OpenGL's invalid index, when the program has no active block
        // of this name.
        var index = _gl.GetUniformBlockIndex(Id, name);
        if (index != uint.MaxValue)
            _gl.UniformBlockBinding(Id, index, binding);
    }

    private ProgramInput[] InputsOf(Shader shader)
    {
        var inputs = new List<ProgramInput>();
        for (var i = 0; i < shader.Inputs.Length; i++)
        {
            var (name, kind, _) = shader.Inputs[i];
            var location = LocationOf(name);
            if (location < 0)
                continue;
            // Index refers to shader.Inputs, not to the resulting array: if the second of three
            // inputs is dropped, the result holds indices 0 and 2. Texture units have no such
            // gaps, as only kept textures take one.
            var input = new ProgramInput(i, kind, location);
            if (kind == ShaderPropertyKind.Texture)
            {
                _gl.Uniform1(location, TextureCount);
                input = input with { Unit = TextureCount++, Soft = shader.File.PremultipliedTextures.Contains(name) };
            }
            inputs.Add(input);
        }
        return [.. inputs];
    }
}

/// <summary>A property that a program reads, with the value that it has now: at first 0, as in every new program.</summary>
internal record struct ProgramInput(int Index, ShaderPropertyKind Kind, int Location)
{
    public int Unit { get; init; }
    public bool Soft { get; init; }
    public Vector4 Now { get; set; }
}
