/*
 * Turns tracked face values, keyed by names such as "eyeBlink_L", into blend shape weights on the
 * model's renderers. The constructor resolves each expression of the file to renderers and shape
 * names once, and later updates look expressions up by their lower-case kind.
 */
namespace Tesmira.Avatars;

/// <summary>Shows tracked expressions with what a VRM face can do.</summary>
internal sealed class VrmFaceExpressionChanger : IFaceExpressionChanger
{
    private readonly Dictionary<string, Expression> _expressions = [];

    public VrmFaceExpressionChanger(ModelFile model, VrmFile vrm)
    {
        // Assigning by key lets a file repeat a kind: the last one counts, where Add would throw.
        foreach (var expression in vrm.BlendShapeMaster.BlendShapeGroups)
            _expressions[expression.Kind] = new Expression(expression, model);
    }

    public void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve)
    {
        Blink(eyeBlinkCurve.At(blendShapes["eyeBlink_L"]), eyeBlinkCurve.At(blendShapes["eyeBlink_R"]));
        Set("lookup", Mean("eyeLookUp_L", "eyeLookUp_R"));
        Set("lookdown", Mean("eyeLookDown_L", "eyeLookDown_R"));
        // Looking left turns the left eye outwards and the right eye inwards, so these two are
        // averaged: .8 and .6 give .7.
        Set("lookleft", Mean("eyeLookOut_L", "eyeLookIn_R"));
        Set("lookright", Mean("eyeLookIn_L", "eyeLookOut_R"));
        Set("a", jawOpenCurve.At(blendShapes["jawOpen"]));

        float Mean(string first, string second) => (blendShapes[first] + blendShapes[second]) / 2;
    }

    public void ResetExpressionBlendShapes()
    {
        foreach (var expression in _expressions.Values)
            expression.Set(0);
    }

    /// <summary>Many faces can only close both eyes.</summary>
    private void Blink(float left, float right)
    {
        // Both one-eyed expressions must exist. Otherwise a wink of 1 and 0 shows as "blink" at
        // .5.
        if (_expressions.ContainsKey("blink_l") && _expressions.ContainsKey("blink_r"))
        {
            Set("blink_l", left);
            Set("blink_r", right);
        }
        else
            Set("blink", (left + right) / 2);
    }

    private void Set(string kind, float value)
    {
        // An expression that the face lacks is skipped silently.
        if (_expressions.TryGetValue(kind, out var expression))
            expression.Set(value);
    }

    /// <summary>The shapes that make one expression, as far as the model has them.</summary>
    private sealed class Expression(VrmExpression source, ModelFile model)
    {
        /// <summary>
        /// A bind names its mesh by index, so the nodes that use this mesh are searched, and a mesh
        /// on two nodes gives entries for both. Shapes that the mesh lacks drop out here.
        /// </summary>
        private readonly (SkinnedRenderer Renderer, string Shape, float Weight)[] _shapes =
        [
            .. from bind in source.Binds ?? []
            from node in model.Nodes.Index().Where(node => (int?)model.Json["nodes"]![node.Index]!["mesh"] == bind.Mesh)
            from renderer in node.Item.GetAll<SkinnedRenderer>()
            where renderer.Mesh != null
            let shape = renderer.Mesh!.BlendShapes.ElementAtOrDefault(bind.Index)
            where shape != null
            select (renderer, shape.Name, bind.Weight),
        ];

        public void Set(float value)
        {
            // With a weight of 80, a value of .6 sets 48, or the full 80 when binary. Exactly .5
            // rounds to the even number, 0.
            var shown = source.IsBinary ? MathF.Round(value) : value;
            foreach (var (renderer, shape, weight) in _shapes)
                renderer.SetBlendShape(shape, weight * shown);
        }
    }
}
