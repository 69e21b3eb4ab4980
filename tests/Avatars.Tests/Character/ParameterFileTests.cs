/*
 * Checks that XML parameter files become typed assets whose values drive scene objects. The test
 * writes one file per type into a temporary folder, starts an app with that folder as asset root,
 * then loads each asset by its type name and works on a copy. xUnit disposes the class after the
 * test method has ended, so the folder is deleted only once the app using it has been disposed.
 */
using Engine;

namespace Tesmira.Avatars;

/// <summary>Reads the parameter files that content makers write for parts.</summary>
public sealed class ParameterFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("avatar-parameters-").FullName;

    [Fact]
    public void Every_kind_of_parameter_is_read_and_copied_for_each_avatar()
    {
        Write(
            """<AdjustTransformMaster><ClosetAdjusterItemList><Item partsSetCodeName="Cap" isScaleAdjustable="false" /></ClosetAdjusterItemList></AdjustTransformMaster>"""
        );
        Write("""<FaceDecalParameter type="Mole" texName="Mole0001" uv1Left="9 8 0.1 0.2" uv2Enabled="true" />""");
        Write("""<PartExclusionParameter excludePartTypes="AccessoryGlasses Nail" />""");
        Write("""<AdjustTransformParameter scaleMin="0.5" scaleMax="2" positionMax="0.3 1 1" />""");
        Write("""<ColorContactParameter type="Left" type2="None" />""");
        using var app = TestApp.Start(new AppOptions { AssetRoots = [_folder], ComponentAssemblies = [typeof(Part).Assembly] });

        var master = Copy<AdjustTransformMaster>();
        var cap = Assert.Single(master.GetClosetAdjusterItemList());
        // The file gives no isRotationZAdjustable, so true is what an absent attribute yields.
        Assert.Equal(("Cap", false, true), (cap.PartsSetCodeName, cap.IsScaleAdjustable, cap.IsRotationZAdjustable));

        var mole = Copy<FaceDecalParameter>();
        Assert.Equal((FaceDecalType.Mole, new Vector4(9, 8, 0.1f, 0.2f), true), (mole.Type, mole.Uv1Left, mole.Uv2Enabled));

        var exclusion = Copy<PartExclusionParameter>();
        Assert.Equal(["AG", "Na"], exclusion.GetExcludePartPrefixes());

        var pivot = new SceneObject("Cap_Pivot", new SceneObject("Cap")) { LocalPosition = Vector3.UnitY };
        var adjust = Copy<AdjustTransformParameter>();
        adjust.Init(pivot.Parent!);
        adjust.Apply(
            new Part
            {
                AdjustedTransform = new AdjustedTransform
                {
                    Scale = -100,
                    PositionX = 50,
                    RotationY = 25,
                },
            }
        );
        // Scale -100 ends at scaleMin, 0.5. Position 50 is half of positionMax, 0.5 * 0.3 = 0.15,
        // while the pivot's own height of 1 stays. Rotation 25 comes out as 45 degrees.
        Assert.Equal((0.5f, 0.15f, 1f, 45f), (pivot.LocalScale.X, pivot.LocalPosition.X, pivot.LocalPosition.Y, MathF.Round(pivot.LocalAngles.Y, 3)));

        var lens = Copy<ColorContactParameter>();
        Assert.True(lens.IsForOneEye);
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>
    /// Takes the root element's name, up to the first space or bracket, as the file name, because
    /// Copy looks an asset up by the name of its type.
    /// </summary>
    private void Write(string xml) => File.WriteAllText(Path.Combine(_folder, xml[1..xml.IndexOfAny([' ', '>'])] + ".xml"), xml);

    private static T Copy<T>()
        where T : DataAsset => App.Assets.Load<T>(typeof(T).Name)!.Copy();
}
