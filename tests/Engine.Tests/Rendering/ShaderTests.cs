/// <summary>
/// Follows shaders from their text to the pixels they draw. ShaderFile reads the declarations, the
/// app's shader collection makes shaders from them, and materials supply values and keywords. The
/// tests draw either straight into a small target or through a camera, then compare colours or
/// expected errors. Two sources serve as samples, and some tests break one of them on purpose by
/// replacing a piece of its text.
/// </summary>
public class ShaderTests
{
    private const string Good = """
        //! shader "Test/Good"
        //! color _Tint 1 0.5 0
        //! texture _MainTex white
        //! keyword _DARK
        //! pass Surface
        //! fragment
        void main()
        {
        #ifdef _DARK
            Finish(vec4(0.0, 0.0, 0.0, 1.0));
        #else
            Finish(_Tint * Sample_MainTex(uv));
        #endif
        }
        """;

    /// <summary>
    /// The surface is white. The second pass draws the mesh again, widened and in black, with its
    /// front faces culled so that it does not cover the surface itself.
    /// </summary>
    private const string Lined = """
        //! shader "Test/Lined"
        //! pass Surface mark=limb
        //! pass Outline cull=front mark=over
        //! vertex
        void main()
        {
        #ifdef PASS_OUTLINE
            Put(Outlined(MeshPoint(), 20.0));
        #else
            Put(MeshPoint());
        #endif
        }
        //! fragment
        void main()
        {
        #ifdef PASS_OUTLINE
            Finish(vec4(0.0, 0.0, 0.0, 1.0));
        #else
            Finish(vec4(1.0));
        #endif
        }
        """;

    [Fact]
    public void Values_come_from_the_material_then_from_globals_then_from_defaults()
    {
        using var app = TestApp.Start();
        var shader = App.Graphics.Shaders.Add(Good, "good.glsl");
        var material = new Material(shader);
        var target = new RenderTarget(2, 2);

        // _Tint is declared by the shader, _LightColor0 is not.
        Assert.Equal((true, false), (material.Has("_Tint"), material.Has("_LightColor0")));
        // The declared default of 1 0.5 0, times the white default texture. Each later step leaves
        // the earlier values in place, so a new colour proves which source wins.
        Assert.Equal("FF8000FF", Drawn());
        App.Graphics.Globals.Set("_Tint", new Color(0, 1, 0));
        Assert.Equal("00FF00FF", Drawn());
        material.Set("_Tint", new Color(0, 0, 1));
        Assert.Equal("0000FFFF", Drawn());
        material.SetKeyword("_DARK", true);
        Assert.Equal("000000FF", Drawn());

        string Drawn()
        {
            App.Graphics.Draw(null, target, material);
            var picture = new ImageTexture(2, 2);
            picture.ReadFrom(target, new Rect(0, 0, 2, 2));
            return picture.At(1, 1);
        }
    }

    [Fact]
    public void A_shader_that_does_not_compile_is_reported_once_with_the_line_of_its_file()
    {
        using var app = TestApp.Start();
        // The misspelt name is in the branch without _DARK, which is the one compiled here.
        var material = new Material(App.Graphics.Shaders.Add(Good.Replace("_Tint *", "_Tnt *"), "bad.glsl"));
        var target = new RenderTarget(2, 2);

        App.Graphics.Draw(null, target, material);
        // The second draw must not report the fault again.
        App.Graphics.Draw(null, target, material);

        app.ExpectError("12");
    }

    [Theory]
    [InlineData("//! pass Surface", "//! pass Surface cull=left", "line 5: 'left' is none of back, front, off")]
    [InlineData("0.5", "half", "line 2: 'half' is no number")]
    [InlineData("//! keyword", "//! keywrd", "line 4: 'keywrd _DARK' is no declaration")]
    [InlineData("//! pass Surface", "", "a shader needs a name, a pass and a fragment part")]
    public void A_fault_in_the_declarations_names_file_and_line(string right, string wrong, string message)
    {
        // Reading alone has to find the fault, so neither an app nor a graphics device is needed.
        var error = Assert.Throws<InvalidDataException>(() => ShaderFile.Read(Good.Replace(right, wrong), "Toon/Hair.glsl"));
        Assert.Contains("Toon/Hair.glsl", error.Message);
        Assert.Contains(message, error.Message);
    }

    /// <summary>Two balls that half sink into each other, both white.</summary>
    [Theory]
    [InlineData(null, 1, "000000FF", "FFFFFFFF")]
    [InlineData(0, 0, "FFFFFFFF", "FFFFFFFF")]
    [InlineData(0, 1, "000000FF", "000000FF")]
    [InlineData(2, 1, "000000FF", "000000FF")]
    public void Limbs_have_a_line_where_they_sink_into_each_other(int? leftLimb, int? rightLimb, string left, string right)
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 400, WindowHeight = 400 });
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Owner.Position = new Vector3(0, 0, -5);
        // Shows 1.2 units in 400 pixels. The balls are centred on columns 100 and 300 and meet at
        // 200, so 193 and 207 lie just left and right of the seam.
        camera.OrthographicSize = 0.6f;
        var material = new Material(App.Graphics.Shaders.Add(Lined, "lined.glsl"));
        AddBall(-0.3f, leftLimb);
        AddBall(0.3f, rightLimb);
        app.Frames(1);

        var picture = app.Picture();

        // Equal numbers give no line and different ones a line on both sides, whichever is
        // greater. A ball without a number draws none itself but receives that of its neighbour,
        // hence black only on the left in the first case.
        Assert.Equal((left, right), (picture.At(193, 200), picture.At(207, 200)));
        // The middle of each ball stays white, so the outline is not simply drawn over everything.
        Assert.Equal(("FFFFFFFF", "FFFFFFFF"), (picture.At(100, 200), picture.At(300, 200)));

        void AddBall(float x, int? limb)
        {
            var ball = new SceneObject("Ball") { Position = new Vector3(x, 0, 0) }.Add<MeshRenderer>();
            ball.Mesh = Mesh.Primitive(MeshShape.Sphere);
            ball.SharedMaterials = [material];
            ball.Limb = limb;
        }
    }

    [Theory]
    [InlineData("Engine/Unlit")]
    [InlineData("Engine/Toon")]
    [InlineData("Engine/Sprite")]
    public void Surface_shaders_also_draw_their_texture_over_a_target(string name)
    {
        using var app = TestApp.Start();
        // Weak light from straight above would darken a lit surface, but a texture drawn over a
        // target must come out unlit.
        App.Graphics.LightDirection = -Vector3.UnitY;
        App.Graphics.LightColor = new Color(0.2f, 0.2f, 0.2f);
        // Without smoothing each pixel of the source lands unmixed on one pixel of the target. The
        // half transparent one must be copied, not blended.
        var source = new ImageTexture(2, 2) { Smooth = false };
        Convert.FromHexString("FF0000FF" + "00FF00FF" + "0000FFFF" + "FFFFFF80").CopyTo(source.Pixels);
        var target = new RenderTarget(2, 2);
        var result = new ImageTexture(2, 2);

        App.Graphics.Draw(source, target, new Material(Shader.Find(name)!), 0);
        result.ReadFrom(target, new Rect(0, 0, 2, 2));

        Assert.Equal(Convert.ToHexString(source.Pixels), Convert.ToHexString(result.Pixels));
    }

    [Fact]
    public void Every_shader_that_the_engine_brings_compiles_in_all_its_forms()
    {
        using var app = TestApp.Start();
        var gpu = AppHost.Current.Window.Gpu;
        // Programs are requested directly below, not by way of a draw, so the context is switched
        // to the scene first.
        gpu.EnterScene();
        foreach (var name in EmbeddedShaders.Names)
        {
            var shader = Shader.Find("engine/" + name)!;
            // Six variants for each pass: three kinds of mesh, each with the masks for render
            // targets and for missing textures filled in turn.
            for (var pass = 0; pass < shader.PassCount; pass++)
                foreach (var kind in (MeshKind[])[MeshKind.Still, MeshKind.Instanced, MeshKind.Skinned | MeshKind.Shaped])
                foreach (
                    var textures in (TextureSources[])[new(RenderTargets: ulong.MaxValue, Missing: 0), new(RenderTargets: 0, Missing: ulong.MaxValue)]
                )
                    Assert.NotNull(shader.ProgramFor(gpu, pass, new ShaderVariant(kind, uint.MaxValue, textures)));
        }
    }
}
